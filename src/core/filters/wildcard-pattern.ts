import {normalizeRideText} from '../text/ride-text';
import {isCutFromWord} from './conditions';

/** The driver's pattern, "ha noi*(noi bai|san bay)": steps that follow each other in a post, with anything between. */
export function matchOrderedWildcardPattern(text: string, pattern: string): boolean {
  const steps = normalizeRideText(pattern)
    .split('*')
    .filter(step => step.trim() !== '');
  const budget = {remaining: WILDCARD_NODE_BUDGET};
  const post: Post = {text, groupEnds: new Map()};
  let position = 0;
  for (const step of steps) {
    const ends = parseBranches(step, 0, budget).map(branch => findBranchEnd(post, branch, position));
    position = Math.min(...ends);
    if (position === NO_MATCH) return false;
  }
  return steps.length > 0;
}

/** Deeper groups are read as plain text. */
export const WILDCARD_MAX_DEPTH = 8;

/** So many branches and atoms does a pattern have at most; what is beyond them is left out. */
export const WILDCARD_NODE_BUDGET = 256;

export type PatternAtom = {kind: 'literal'; text: string} | {kind: 'group'; branches: Branch[]};

/** Atoms that follow each other directly. */
type Branch = PatternAtom[];

interface ParseBudget {
  remaining: number;
}

/** "a|b" into its alternatives. */
export function parseBranches(text: string, depth: number, budget: ParseBudget): Branch[] {
  const branches: Branch[] = [];
  for (const alternative of splitTopLevelAlternatives(stripBalancedOuterParens(text))) {
    if (alternative.trim() === '' || budget.remaining === 0) continue;
    budget.remaining--;
    const atoms = parseAtoms(alternative, depth, budget);
    if (atoms.length > 0) branches.push(atoms);
  }
  return branches;
}

/** "(ha noi|hn) di" into a group and plain text. */
export function parseAtoms(alternative: string, depth: number, budget: ParseBudget): PatternAtom[] {
  const atoms: PatternAtom[] = [];
  const add = (atom: PatternAtom) => {
    if (budget.remaining === 0) return;
    budget.remaining--;
    atoms.push(atom);
  };
  const addLiteral = (literal: string) => literal !== '' && add({kind: 'literal', text: literal});

  const bare = stripBalancedOuterParens(alternative);
  if (depth >= WILDCARD_MAX_DEPTH) {
    addLiteral(bare);
    return atoms;
  }
  const text = splitTopLevelAlternatives(bare).length > 1 ? `(${bare})` : bare; // wholly one group
  let literalStart = 0;
  for (let i = 0; i < text.length && budget.remaining > 0; i++) {
    const closing = text[i] === '(' ? findClosingParen(text, i) : -1;
    if (closing === -1) continue;
    addLiteral(text.slice(literalStart, i));
    const branches = parseBranches(text.slice(i + 1, closing), depth + 1, budget);
    if (branches.length > 0) add({kind: 'group', branches});
    i = closing;
    literalStart = closing + 1;
  }
  addLiteral(text.slice(literalStart));
  return atoms;
}

/** "((a|b))" is "a|b"; "(a)(b)" stays. */
export function stripBalancedOuterParens(text: string): string {
  let bare = text.trim();
  while (bare.startsWith('(') && findClosingParen(bare, 0) === bare.length - 1) bare = bare.slice(1, -1).trim();
  return bare;
}

/** Cuts at every "|" outside of parentheses. */
export function splitTopLevelAlternatives(text: string): string[] {
  const pieces = [];
  let depth = 0;
  let start = 0;
  for (let i = 0; i < text.length; i++) {
    if (text[i] === '(') depth++;
    else if (text[i] === ')') depth = Math.max(0, depth - 1);
    else if (text[i] === '|' && depth === 0) {
      pieces.push(text.slice(start, i));
      start = i + 1;
    }
  }
  return [...pieces, text.slice(start)];
}

function findClosingParen(text: string, opening: number): number {
  let depth = 0;
  for (let i = opening; i < text.length; i++) {
    if (text[i] === '(') depth++;
    else if (text[i] === ')' && --depth === 0) return i;
  }
  return -1;
}

/** The end of what is not there. */
const NO_MATCH = Number.POSITIVE_INFINITY;

interface Post {
  text: string;
  /** Where each group may end, by where it starts: found once, as nested groups ask for the same places again and again. */
  groupEnds: Map<PatternAtom, Map<number, Set<number>>>;
}

/** The smallest end of the branch in the post, from an offset on. */
export function findBranchEnd(post: Post, branch: Branch, from: number): number {
  const [first, ...rest] = branch;
  if (!first) return NO_MATCH;
  if (first.kind === 'literal' && rest.length === 0) return findLiteralEnd(post.text, first.text, from);
  let best = NO_MATCH;
  for (const [start, ends] of collectFirstAtomMatches(post, first, from)) {
    if (start < best) best = Math.min(best, ...followAtoms(post, rest, ends));
  }
  return best;
}

/** Where the atom stands from an offset on: each start with all its ends. */
export function collectFirstAtomMatches(post: Post, atom: PatternAtom, from: number): [number, Set<number>][] {
  return [...findStarts(post.text, atom, from)].map(start => [start, collectAnchoredAtomEnds(post, atom, start)]);
}

function findStarts(text: string, atom: PatternAtom, from: number): Set<number> {
  if (atom.kind === 'group') {
    return new Set(atom.branches.flatMap(([first]) => (first ? [...findStarts(text, first, from)] : [])));
  }
  const {length} = atom.text;
  const starts = new Set<number>();
  for (let end = findLiteralEnd(text, atom.text, from); end !== NO_MATCH; ) {
    starts.add(end - length);
    end = findLiteralEnd(text, atom.text, end - length + 1);
  }
  return starts;
}

/** Every end of the atom when it starts right there. */
export function collectAnchoredAtomEnds(post: Post, atom: PatternAtom, position: number): Set<number> {
  if (atom.kind === 'literal') {
    const end = literalMatchesAt(post.text, atom.text, position);
    return new Set(end === NO_MATCH ? [] : [end]);
  }
  const known = post.groupEnds.get(atom) ?? new Map<number, Set<number>>();
  post.groupEnds.set(atom, known);
  const ends =
    known.get(position) ?? new Set(atom.branches.flatMap(branch => [...followAtoms(post, branch, [position])]));
  known.set(position, ends);
  return ends;
}

function followAtoms(post: Post, atoms: Branch, starts: Iterable<number>): Set<number> {
  let ends = new Set(starts);
  for (const atom of atoms) ends = new Set([...ends].flatMap(end => [...collectAnchoredAtomEnds(post, atom, end)]));
  return ends;
}

/** The end of the first occurrence from an offset on. */
export function findLiteralEnd(text: string, literal: string, from: number): number {
  for (let at = text.indexOf(literal, from); at !== -1; at = text.indexOf(literal, at + 1)) {
    const end = literalMatchesAt(text, literal, at);
    if (end !== NO_MATCH) return end;
  }
  return NO_MATCH;
}

/** Short words stand alone: "7c" is not in "17c", nor "ha" in "hanoi". */
export function literalMatchesAt(text: string, literal: string, position: number): number {
  if (!text.startsWith(literal, position)) return NO_MATCH;
  const end = position + literal.length;
  return SHORT_WORD.test(literal) && isCutFromWord(text, position, end) ? NO_MATCH : end;
}

const SHORT_WORD = /^ *[a-z\d]{1,3} *$/;
