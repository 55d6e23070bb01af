/** What the page plays, as its address says. The panel may change the address while the phone runs. */
export const scene = () => new URLSearchParams(globalThis.location?.search);

export const sceneList = (name: string): string[] => scene().get(name)?.split(',') ?? [];

/** Whether a sample page is to show this, too. */
export const shows = (name: string): boolean => sceneList('show').includes(name);

/** How many seconds pass on the phone in one of the desk's. */
export const readPace = () => Number(scene().get('pace')) || 1;

export const onSceneChange = (act: () => void) => addEventListener('scene', act);
