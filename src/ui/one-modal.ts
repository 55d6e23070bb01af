import {useEffect, useState} from 'react';

/** One modal gives way to the other with a short while between them: the two are never open at once. */
export function useOneModal<Kind extends string>(wanted: Kind | null): Kind | null {
  const [shown, setShown] = useState(wanted);
  const mustWait = shown !== null && wanted !== null && shown !== wanted;
  useEffect(() => {
    const timer = setTimeout(() => setShown(wanted), mustWait ? 100 : 0);
    return () => clearTimeout(timer);
  }, [wanted, mustWait]);
  return mustWait ? null : wanted;
}
