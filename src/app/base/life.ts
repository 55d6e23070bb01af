import type {Remove} from '../outside';

export type Life = ReturnType<typeof createLife>;

/** Every timer and listener of the app is made here, so that none outlives it. */
export function createLife() {
  const ends = new Set<Remove>();

  const life = {
    /** The app has ended: whatever was waited for is dropped. */
    over: false,

    /** Gives a remover that may be called early, and more than once. */
    add(remove: Remove): Remove {
      const end = () => {
        if (ends.delete(end)) remove();
      };
      ends.add(end);
      if (life.over) end();
      return end;
    },
    after(ms: number, act: () => void): Remove {
      const timer = setTimeout(() => {
        cancel();
        act();
      }, ms);
      const cancel = life.add(() => clearTimeout(timer));
      return cancel;
    },
    every(ms: number, act: () => void): Remove {
      const timer = setInterval(act, ms);
      return life.add(() => clearInterval(timer));
    },

    end() {
      for (const end of [...ends]) end();
    },
  };
  return life;
}
