import {findNativeModule} from '../base/native-module';

interface NativeRideListener {
  kvGet(key: string): string | null;
  kvSet(key: string, value: string): boolean;
  kvRemove(key: string): boolean;
}

export type RideListenerAdapter = ReturnType<typeof createRideListenerAdapter>;

/** The phone's ride listener, which also keeps the app's stored texts. Without the module nothing is stored. */
export function createRideListenerAdapter() {
  const native = findNativeModule<NativeRideListener>('QuillbernRideListener');
  return {
    kvGet: (key: string) => native?.kvGet?.(key) ?? null,
    kvSet: (key: string, value: string) => native?.kvSet?.(key, value) ?? false,
    kvRemove: (key: string) => native?.kvRemove?.(key) ?? false,
  };
}
