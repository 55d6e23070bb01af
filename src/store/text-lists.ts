import {listOf, only, rawText, text} from '../base/guards';
import {nameKey} from '../base/name-key';

/** Of entries that differ only in case the first spelling stays. */
export const uniqueTexts = (maxLength?: number) => listOf(text(maxLength), {key: nameKey});

export const uniqueIds = (max?: number) => listOf(text(), {max, key: id => id});

/** Keeps the blanks around each text. */
export const writtenTexts = listOf(only(rawText(), entry => entry.trim() !== ''));

/** The groups that the driver watches, and those that he last sent a ride to. */
export const normalizeSelectedZaloGroupIds = uniqueTexts();
export const normalizeGlobalRejectKeywords = uniqueTexts();

export const MAX_PINNED_CARDS = 20;
export const normalizePinnedCardIds = uniqueIds(MAX_PINNED_CARDS);
