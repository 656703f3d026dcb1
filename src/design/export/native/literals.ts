/** The escape sequences that JSON, Swift and Kotlin have in common. */
const SHARED_ESCAPES: Readonly<Record<string, string>> = {
  '"': '\\"',
  "\\": "\\\\",
  "\n": "\\n",
  "\r": "\\r",
  "\t": "\\t",
};
// biome-ignore lint/suspicious/noControlCharactersInRegex: control characters are what must be escaped
const SPECIAL = /["\\\u0000-\u001f\u007f\u2028\u2029]/g;

export function swiftString(text: string): string {
  const escaped = text.replace(SPECIAL, (character) => SHARED_ESCAPES[character] ?? `\\u{${hexCodeUnit(character)}}`);
  return `"${escaped}"`;
}

export function kotlinString(text: string): string {
  const escaped = text.replace(
    SPECIAL,
    (character) => SHARED_ESCAPES[character] ?? `\\u${hexCodeUnit(character).padStart(4, "0")}`,
  );
  return `"${escaped.replaceAll("$", "\\$")}"`;
}

function hexCodeUnit(character: string): string {
  return character.charCodeAt(0).toString(16);
}
