/** Names and ids that drivers write by hand are the same when only case and outer blanks differ. */
export const nameKey = (name = '') => name.trim().toLowerCase();
