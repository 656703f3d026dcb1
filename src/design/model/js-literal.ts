/** Formats a value as JavaScript source that is safe inside a script element and a line comment. */
export function jsLiteral(value: unknown): string {
  const escapeCharacter = (character: string) => `\\u${character.charCodeAt(0).toString(16).padStart(4, "0")}`;
  return JSON.stringify(value).replace(/[<\u2028\u2029]/g, escapeCharacter);
}
