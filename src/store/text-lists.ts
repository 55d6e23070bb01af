import {listOf, text} from '../base/guards';
import {nameKey} from '../base/name-key';

/** Of entries that differ only in case the first spelling stays. */
export const uniqueTexts = (max?: number) => listOf(text(max), {key: nameKey});

/** The groups that the driver watches, and those that he last sent a ride to. */
export const normalizeSelectedZaloGroupIds = uniqueTexts();
export const normalizeGlobalRejectKeywords = uniqueTexts();

export const normalizePinnedCardIds = listOf(text(), {max: 20, key: id => id});
