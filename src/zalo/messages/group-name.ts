/** Where the name of a group is not known, its id stands in its place. */
export function isUnknownNumericGroupName(groupId: string, name = ''): boolean {
  const written = name.trim();
  return !written || written === groupId || /^\d{6,}$/.test(written);
}
