import type {Ask, Question} from './dialog';

interface Loss extends Pick<Question, 'title' | 'message'> {
  /** What the button says that leaves everything as it is. */
  keep?: string;
  /** What the button says that gives it up. */
  lose: string;
}

/** Asks before something is gone that the driver may miss. Whether he wants it all the same. */
export const confirmLoss = async (ask: Ask, {keep = 'Huỷ', lose, ...question}: Loss): Promise<boolean> =>
  (await ask({...question, buttons: [{label: keep}, {label: lose, look: 'danger'}]})) === 1;
