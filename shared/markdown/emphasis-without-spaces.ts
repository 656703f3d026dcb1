import type { Code, Construct, ConstructRecord, Extension, Tokenizer } from "micromark-util-types";
import { emphasis } from "./literal-marks";

/**
 * Lets emphasis open and close next to the letters of scripts that often have no space there: Chinese, Thai or, after a
 * short word such as "and", Arabic. In CommonMark, a delimiter with punctuation on its inner side needs whitespace or
 * punctuation on its outer side, so `**「…」**` would not be bold.
 */
export function emphasisWithoutSpaces(strikethrough: ConstructRecord | undefined): Extension {
  const tilde = [strikethrough?.[TILDE] ?? []].flat()[0];
  const tildes = tilde && { [TILDE]: allowWithoutSpace(tilde) };
  return { text: { [ASTERISK]: allowWithoutSpace(emphasis), [UNDERSCORE]: emphasis, ...tildes } };
}

export function needsNoSpace(code: Code): boolean {
  if (code === null || code < 0x590) return false;
  return (
    code <= 0x8ff || // Hebrew and Arabic
    (code >= 0xe00 && code <= 0x109f) || // Thai, Lao, Tibetan and Burmese
    (code >= 0x1100 && code <= 0x11ff) ||
    (code >= 0x1780 && code <= 0x17ff) || // Khmer
    (code >= 0x2e80 && code <= 0xd7ff) ||
    (code >= 0xd840 && code <= 0xd8ff) || // high surrogates of the rarer ideographs
    (code >= 0xdc00 && code <= 0xdfff) ||
    (code >= 0xf900 && code <= 0xfaff) ||
    (code >= 0xfe30 && code <= 0xfe4f) ||
    (code >= 0xff00 && code <= 0xffef)
  );
}

const ASTERISK = 42;
const UNDERSCORE = 95;
const TILDE = 126;

function allowWithoutSpace(construct: Construct): Construct {
  const tokenize: Tokenizer = function (effects, ok, nok) {
    const before = this.previous;
    return construct.tokenize.call(
      this,
      effects,
      (after) => {
        const marks = this.events.at(-1)?.[1];
        if (marks && needsNoSpace(before) && !isBlank(after)) marks._open = true;
        if (marks && needsNoSpace(after) && !isBlank(before)) marks._close = true;
        return ok(after);
      },
      nok,
    );
  };
  return { ...construct, tokenize };
}

/** micromark gives line endings and tabs negative codes. */
function isBlank(code: Code): boolean {
  return code === null || code <= 32 || code === 0xa0 || code === 0x3000;
}
