import { withAsciiDigits } from "./ascii-digits";

/**
 * Parses an amount with a decimal point or comma: in many languages, a phone's number keyboard has only the comma.
 * Returns NaN if it is invalid or ambiguous, such as "1,000".
 */
export function parseAmount(typed: string): number {
  const text = withAsciiDigits(typed).replace("٫", "."); // the decimal separator of Arabic and Persian keyboards
  return Number(/^\s*(0,\d+|\d+,\d\d?)\s*$/.test(text) ? text.replace(",", ".") : text);
}
