/** Pattern sources over ride forms that the readers of cars, hires and parcels share. */
export const NO = 'k(?:o|hong)?';

/** The car sizes that are named behind "bx" and "bao xe". */
export const HIRED_SIZE = '(?:[3-79]|16)';

/** Behind a number: it is a measure, a price or a time, and no car size. */
export const MEASURE =
  '\\s*(?:x\\d|[cm]m|k[gm]|khach|nguoi|ghe|(?:m|k|tr|trieu|tram|lit|cu|nghin|ngan|h|g|gio|p|ph|phut|tieng)\\b)';

/** Before an "x5": it goes on with the dimensions of a parcel, as in "40x30 x5". */
export const DIMENSION = '(?:\\b|\\d)x\\d+\\s+';

export const SIZED_BX = `bx\\s*${HIRED_SIZE}(?!${MEASURE})`;
