const HOSTS = 'id chat wpa sticker ws1 ws2 group user file profile reaction media'.split(' ');

/** The messenger's host by its first name. All others are unknown here, so that nothing leaves the machine. */
export function resolveHost({protocol, hostname}: URL, wanted: 'https:' | 'wss:'): string {
  const host = HOSTS.find(name => hostname === `${name}.zalo.example`);
  if (!host || protocol !== wanted) throw new Error(`Unable to resolve host "${hostname}"`);
  return host;
}
