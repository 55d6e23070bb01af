import {nameKey} from '../../base/name-key';
import {uniqueTexts} from '../../store/text-lists';

/** Words of the driver: those that stand as chips, and what is still in the field. */
export interface TermsForm {
  terms: readonly string[];
  typed: string;
}

/** Adds what the text holds between commas, semicolons and line breaks, and nothing twice. */
export function appendUniqueTerms(terms: readonly string[], text: string): readonly string[] {
  const known = new Set(terms.map(nameKey));
  const added = readTerms(text.split(/[,;\r\n]+/)).filter(term => !known.has(nameKey(term)));
  return added.length > 0 ? [...terms, ...added] : terms;
}

const readTerms = uniqueTexts();

/** A comma ends a word: what stands before the last one becomes chips. */
export function typeTerms<F extends TermsForm>(form: F, text: string): F {
  const comma = text.lastIndexOf(',');
  if (comma < 0) return {...form, typed: text};
  return {
    ...form,
    terms: appendUniqueTerms(form.terms, text.slice(0, comma)),
    typed: text.slice(comma + 1).trimStart(),
  };
}

export const commitTyped = <F extends TermsForm>(form: F): F => ({...form, terms: listTerms(form), typed: ''});

/** What was typed but not added counts too. */
export const listTerms = ({terms, typed}: TermsForm) => appendUniqueTerms(terms, typed);

export const normalizeTermsForComparison = (terms: readonly string[]) => terms.map(nameKey).filter(Boolean);

export const areTermListsEqual = (some: readonly string[], others: readonly string[]): boolean =>
  JSON.stringify(normalizeTermsForComparison(some)) === JSON.stringify(normalizeTermsForComparison(others));

export interface ClusterForm extends TermsForm {
  id: string | null;
  name: string;
}
