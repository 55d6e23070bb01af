import type {Remove} from '../outside';

export type Life = ReturnType<typeof createLife>;

/** Every timer and listener of the app is made here, so that none outlives it. */
export function createLife() {
  const ends = new Set<Remove>();

  /** Gives a remover that may be called early, and more than once. */
  function add(remove: Remove): Remove {
    const end = () => {
      if (ends.delete(end)) remove();
    };
    ends.add(end);
    return end;
  }

  function after(ms: number, act: () => void): Remove {
    const timer = setTimeout(() => {
      cancel();
      act();
    }, ms);
    const cancel = add(() => clearTimeout(timer));
    return cancel;
  }

  function every(ms: number, act: () => void): Remove {
    const timer = setInterval(act, ms);
    return add(() => clearInterval(timer));
  }

  return {
    /** From then on whatever was waited for is dropped. */
    over: false,
    add,
    after,
    every,
    end() {
      for (const end of [...ends]) end();
    },
  };
}
