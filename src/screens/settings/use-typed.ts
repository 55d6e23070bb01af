import {useState} from 'react';

/** What the driver types over a stored text, until another one is stored: then that. */
export function useTyped(stored: string) {
  const [state, setState] = useState({stored, typed: stored});
  const now = state.stored === stored ? state : {stored, typed: stored};
  if (now !== state) setState(now);
  const type = (typed: string) => setState({stored, typed});
  return {typed: now.typed, type, reset: () => type(stored)};
}

export type Typed = ReturnType<typeof useTyped>;
