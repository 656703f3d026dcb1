import { decodeUrlPart } from "./decode-url-part";
import { withoutLineNumber } from "./without-line-number";

/**
 * The path of the file that a link refers to: decoded, and without its line number, query and fragment. A "?" or "#"
 * before the file extension is part of the name, as in "Invoice #12.pdf".
 */
export function linkedPath(address: string): string {
  const written = withoutLineNumber(address)
    .replace(/(\.\w+)[?#].*$/s, "$1")
    .replace(/#[^.#]*$/, "");
  return decodeUrlPart(written) ?? written;
}
