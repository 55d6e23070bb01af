/** The window in which the phone runs, beside the panel. */
export const findPhone = () =>
  document.querySelector<HTMLIFrameElement>('iframe[name=phone]')?.contentWindow as typeof window | null | undefined;
