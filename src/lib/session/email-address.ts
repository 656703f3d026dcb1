/** Validates the format of an e-mail address. Surrounding whitespace is invalid. */
export function isEmailAddress(text: string): boolean {
  return /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text);
}
