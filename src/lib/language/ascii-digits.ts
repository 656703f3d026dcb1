/** Converts the digits that Japanese, Chinese, Arabic and Persian keyboards type, such as "３２", "٣٢" and "۳۲". */
export function withAsciiDigits(typed: string): string {
  return typed.normalize("NFKC").replace(/[\u0660-\u0669\u06f0-\u06f9]/g, (digit) => `${digit.charCodeAt(0) % 16}`);
}
