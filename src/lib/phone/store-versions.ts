/** Whether a dotted version number is newer than another. A part that is not a number counts as 0. */
export function isNewerVersion(version: string, than: string): boolean {
  if (version === "" || than === "") return false;
  const [parts, others] = [versionParts(version), versionParts(than)];
  const length = Math.max(parts.length, others.length);
  const difference = Array.from({ length }, (_, index) => (parts[index] ?? 0) - (others[index] ?? 0)).find(Boolean);
  return difference !== undefined && difference > 0;
}

function versionParts(version: string): readonly number[] {
  return version.split(".").map((part) => Number.parseInt(part, 10) || 0);
}
