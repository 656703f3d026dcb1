/**
 * Removes all bidi controls from a name. These invisible characters could disguise it: "a\u202efdp.exe" would look like
 * "aexe.pdf".
 */
export function withoutBidiControls(name: string): string {
  return name.replace(/[\u202a-\u202e\u2066-\u2069]/g, "");
}

/** Removes the bidi controls that reverse letters. Keeps the others, which texts in Arabic and Hebrew may need. */
export function withoutBidiOverrides(text: string): string {
  return text.replace(/[\u202d\u202e]/g, "");
}
