import {positive} from '../../base/guards';
import {formatPriceEditText, parseMinPriceVnd} from '../../base/typed-price';
import type {RideHistoryPatch} from '../../store/ride-history';
import type {RideRecord} from '../../store/ride-record';

export const QUICK_COMMISSION_CHIPS_K = [0, 30, 50, 100];
const MAX_HISTORY_PRICE_VND = 100_000_000;
const MAX_HISTORY_COMMISSION_K = 50_000;

/** What stands in the fields of the editor. */
export interface EditorTexts {
  price: string;
  commission: string;
  note: string;
}

/** The open editor of one ride. */
export interface RideEdit {
  id: string;
  opened: EditorTexts;
  typed: EditorTexts;
  /** What the fare is while its text stands as it was. */
  priceVnd: number | null;
}

export function openEdit({id, priceVnd, commissionVnd, note = ''}: RideRecord): RideEdit {
  const opened = {price: writePrice(priceVnd), commission: formatCommissionEditText(commissionVnd), note};
  return {id, opened, typed: opened, priceVnd: positive(priceVnd) ?? null};
}

/** A few amounts can only be shown, not typed. */
const writePrice = (priceVnd: number | null) =>
  priceVnd && priceVnd < 10_000 && priceVnd % 1000 !== 0 ? String(Math.round(priceVnd)) : formatPriceEditText(priceVnd);

/** In thousands. */
export const formatCommissionEditText = (commissionVnd: number | null | undefined): string => {
  const vnd = positive(commissionVnd);
  return vnd === undefined ? '' : String(Math.round(vnd / 1000));
};

export function parseHistoryPriceInput(text: string): number | null {
  const vnd = parseMinPriceVnd(text);
  return vnd === undefined ? null : Math.min(vnd, MAX_HISTORY_PRICE_VND);
}

function parseHistoryCommissionInput(text: string): number | null {
  const thousands = Number(text.replace(/\D/g, ''));
  return thousands > 0 ? Math.min(thousands, MAX_HISTORY_COMMISSION_K) * 1000 : null;
}

/** Only what the driver has changed: the texts are rounder than the amounts. One that reads as nothing clears its field. */
export function makePatch({opened, typed}: Pick<RideEdit, 'opened' | 'typed'>): RideHistoryPatch {
  const isChanged = (field: keyof EditorTexts) => typed[field].trim() !== opened[field].trim();
  return {
    ...(isChanged('price') && {priceVnd: parseHistoryPriceInput(typed.price)}),
    ...(isChanged('commission') && {commissionVnd: parseHistoryCommissionInput(typed.commission)}),
    ...(isChanged('note') && {note: typed.note.trim()}),
  };
}

export const isEdited = (edit: RideEdit) => Object.keys(makePatch(edit)).length > 0;

/** The fare as it will be. */
export function previewPriceVnd(edit: RideEdit): number | null {
  const {priceVnd = edit.priceVnd} = makePatch(edit);
  return priceVnd;
}
