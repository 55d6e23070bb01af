import {foldWords} from '../../core/text/ride-text';
import {joinAccents, typedWord} from '../../core/text/words';

const FARE = /\b(?:[1-9]\d{2,3}(?=k?\b)|\d{1,2}(?:[.,]\d)?tr\d*)/gi;
const TERMS = new RegExp(`${FARE.source}|\\b\\d{1,2}[hg:]\\d{0,2}`, 'gi');

const tellsNew = (terms: RegExp) => (text: string, said: string) =>
  (text.match(terms) ?? []).some(term => !said.includes(term));

/** Whether the driver names a fare that nobody has named before. */
export const tellsNewFare = tellsNew(FARE);
/** Whether he names a fare or an hour that his post has not. */
export const tellsNewTerms = tellsNew(TERMS);

/**
 * Whether the driver corrects his post without quoting it: "250 nhé ae", "nãy em viết nhầm, đón 5h15". He may speak of
 * anything else there, so it takes more than a number.
 */
export const correctsPost = (text: string, post: string) =>
  tellsNewTerms(text, post) &&
  (MISTAKE.test(joinAccents(text)) || NOTHING_ELSE.test(foldWords(text.replace(TERMS, ' '))) || raises(text, post));

/** "Vẫn còn nhé cả nhà", "ai đi giúp em với": he says that his ride is still free, and nothing else. */
export const saysFree = (text: string) => SAYS_FREE.test(foldWords(text));
const SAYS_FREE =
  /^(?=.*\b(?:con|gap|up|ai (?:di|chay|nhan|don|ruoc))\b)(?:(?:van|con|chua co|gap|lam|up|ai|di|chay|nhan|don|ruoc|giup|ho|voi|cuoc|khach|nay|a|ah|em|e|minh|nhe|nha|nghen|ae|anh|chi|ca nha|moi nguoi|mn|cac bac)\b ?)+$/;

/** "Cuốc Đông Anh tăng lên 220 nhé, ai đi giúp em": of places he names those of his post alone. */
function raises(text: string, post: string): boolean {
  const [words, said] = [foldWords(text), foldWords(post).split(' ')];
  const others = words.replace(RAISED, ' ').split(' ');
  return RAISED.test(words) && others.every(word => said.includes(word) || NOTHING_ELSE.test(word) || ASKS.test(word));
}
const RAISED = /\b(?:len|tang) [1-9]\d{2,3}k?\b/;
const ASKS = /^(?:tang|cuoc|khach|roi|ai|di|chay|nhan|duoc|giup|voi)$/;

/** As typed: a ride from Sài Gòn, or with "2 người lớn", is another one. */
const MISTAKE = typedWord('(?:nhầm|nham|lộn|sửa|sua|sai(?! +(?:gon|dong|son)))');
const NOTHING_ELSE = /^(?:(?:k|gia|don|len|nhe|nha|nghen|a|ae|anh|chi|em|ca|moi|nguoi|cac|bac|thoi|dung)\b ?)*$/;
