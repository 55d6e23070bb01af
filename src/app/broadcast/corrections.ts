import {foldWords} from '../../core/text/ride-text';

/** Whether the driver names a fare or an hour that his post has not. */
export const tellsNewTerms = (text: string, post: string) =>
  (text.match(TERMS) ?? []).some(term => !post.includes(term));

/**
 * Whether the driver corrects his post without quoting it: "250 nhé ae", "nãy em viết nhầm, đón 5h15". He may speak of
 * anything else there, so it takes more than a number.
 */
export const correctsPost = (text: string, post: string) =>
  tellsNewTerms(text, post) && CORRECTION.test(foldWords(text.replace(TERMS, ' ')));

const TERMS = /\b(?:[1-9]\d{2,3}(?=k?\b)|\d{1,2}[hg:]\d{0,2})/gi;
const CORRECTION =
  /\b(?:nham|lon|sai|sua)\b|^(?:(?:k|gia|don|len|nhe|nha|nghen|a|ae|anh|chi|em|ca|moi|nguoi|cac|bac|thoi|dung)\b ?)*$/;
