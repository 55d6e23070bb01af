/** The four families of "as soon as possible" that dispatchers write. */
export type UrgencyLabel = 'csct' | 'cnct' | 'nnct' | 'snct';
