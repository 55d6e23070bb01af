/** Computes anew only when an input is another object or value: what comes out stays the same object until then. */
export function remembered<Inputs extends readonly unknown[], T>(compute: (...inputs: Inputs) => T) {
  let last: {inputs: Inputs; value: T} | undefined;
  return (...inputs: Inputs): T => {
    if (!last || inputs.some((input, index) => !Object.is(input, last?.inputs[index]))) {
      last = {inputs, value: compute(...inputs)};
    }
    return last.value;
  };
}
