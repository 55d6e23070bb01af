/** What the screen knows itself. It begins anew whenever the driver opens it. */
export interface Form {
  maskPhone: boolean;
  /** The ride goes out again until somebody takes it. */
  repeats: boolean;
  repeatIntervalSec: number;
  maxRounds: number;
  /** Of the set of groups that is being saved; null: none is. */
  presetName: string | null;
  /** Among the groups. */
  search: string;
  isExpanded: boolean;
}

export type ChangeForm = (change: Partial<Form>) => void;

export const NEW_FORM: Form = {
  maskPhone: true,
  repeats: false,
  repeatIntervalSec: 60,
  maxRounds: 3,
  presetName: null,
  search: '',
  isExpanded: false,
};
