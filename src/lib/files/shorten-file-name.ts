const ENDING_LENGTH = 20;

/** Shortens a long file name in the middle, so that it keeps its beginning and its extension. */
export function shortenFileName(name: string, maxLength: number): string {
  const characters = [...name];
  if (characters.length <= maxLength) return name;
  const beginning = characters.slice(0, maxLength - ENDING_LENGTH - 1).join("");
  return `${beginning}_${characters.slice(-ENDING_LENGTH).join("")}`;
}
