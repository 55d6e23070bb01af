// Of what came after ES2022 the phone's engine has only a part. What the app uses of it stands here.

interface FindsLast<T> {
  findLast<S extends T>(isIt: (value: T, index: number) => value is S): S | undefined;
  findLast(isIt: (value: T, index: number) => unknown): T | undefined;
  findLastIndex(isIt: (value: T, index: number) => unknown): number;
}
interface Array<T> extends FindsLast<T> {}
interface ReadonlyArray<T> extends FindsLast<T> {}
