import { UNSPACED_SCRIPTS } from "@shared/values/unspaced-scripts";

/** The text field that receives the dictated words. It stays valid after the field has unmounted. */
export interface DictatedField {
  readonly read: () => string;
  readonly write: (text: string) => void;
}

/** A word with the space after it. Text without spaces between words is split into characters. */
const WORDS = new RegExp(String.raw`(?:[${UNSPACED_SCRIPTS}]|[^\s${UNSPACED_SCRIPTS}]+)\s*`, "gu");
const NEEDS_NO_SPACE = new RegExp(String.raw`[\s${UNSPACED_SCRIPTS}]$`, "u");

export function appendDictatedText(base: string, text: string): string {
  const added = text.trim();
  if (!added || !base) return added || base;
  return base + (NEEDS_NO_SPACE.test(base) ? "" : " ") + added;
}

/**
 * Wraps a field for words that are recognised only after the user has stopped speaking. The words are added to the
 * text that the field has now. What the user types in the meantime continues the sentence, so it stays after the words.
 */
export function fieldAfterSpeech(field: DictatedField): DictatedField {
  let spoken = field.read();
  const readTyped = () => (field.read().startsWith(spoken) ? field.read().slice(spoken.length) : undefined);
  return {
    read: () => (readTyped() === undefined ? field.read() : spoken),
    write(text) {
      const typed = readTyped() ?? "";
      const needsSpace = /^[\p{L}\p{N}]/u.test(typed) && !NEEDS_NO_SPACE.test(text);
      spoken = text;
      field.write(text + (needsSpace ? " " : "") + typed);
    },
  };
}

/**
 * Returns a function that writes everything heard so far, replacing what it wrote before. What the user typed in
 * between stays, and later words follow it.
 */
export function transcriptWriter(field: DictatedField): (heard: string) => void {
  let base = field.read();
  let written = base;
  let lastHeard = "";
  let settledWords = 0;
  return (heard) => {
    if (field.read() !== written) {
      base = field.read();
      settledWords = wordsOf(lastHeard).length;
    }
    lastHeard = heard;
    written = appendDictatedText(base, settledWords > 0 ? wordsOf(heard).slice(settledWords).join("") : heard);
    field.write(written);
  };
}

function wordsOf(text: string): readonly string[] {
  return text.match(WORDS) ?? [];
}
