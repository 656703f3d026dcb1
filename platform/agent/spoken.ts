import type { RuntimeMessage } from "@shared/runtime/messages";
import { unescapeAttribute } from "@shared/values/escape-html";

export interface MeetingNotes {
  readonly summary: readonly string[];
  readonly decisions: readonly string[];
  readonly actions: readonly string[];
}

const SUMMARY_SENTENCES = 2;
const DECISION = /\b(?:decided?|agreed?|approved?|settled)\b/i;
const ACTION = /\b(?:will|must|should|needs? to|has to|have to|wants? to)\b/i;

/** Converts the sentences of a transcript to meeting notes. */
export function toMeetingNotes(transcript: string): MeetingNotes {
  const sentences = transcript.split(/(?<=[.!?])\s+|\n+/).filter((sentence) => sentence.trim());
  const decisions = sentences.filter((sentence) => DECISION.test(sentence));
  return {
    summary: sentences.slice(0, SUMMARY_SENTENCES),
    decisions,
    actions: sentences.filter((sentence) => ACTION.test(sentence) && !decisions.includes(sentence)),
  };
}

/**
 * Returns the descriptions of recordings, which the app adds to a message as a note. Uses the latest message that has
 * any.
 */
export function recordingDescriptions(history: readonly RuntimeMessage[]): readonly string[] {
  const notes = history.flatMap(({ parts }) =>
    parts.flatMap((part) => (part.type === "text" && part.text.includes("<media_descriptions>") ? part.text : [])),
  );
  const [, ...described] = notes.at(-1)?.split(/^<media_description [^\n]*>\n/m) ?? [];
  return described.map((text) => unescapeAttribute(text.replace(/\n<\/media_description>$.*/ms, "")));
}
