import { ruleNoteTexts } from "@/lib/approvals/rule-note-texts";
import type { ActivityMessage, NoteWording, RuleNote } from "@/lib/records/message";
import type { KnownMessage } from "../threads/known-message";
import type { LiveThread } from "../threads/live-threads";
import { addRow } from "./publish";

/** Adds a row that explains to the user why the bot stopped. */
export function addBlockedNote(live: LiveThread, wording: NoteWording): void {
  addRuleNote(live, { kind: "blocked", ...ruleNoteTexts(wording), wording });
}

interface NotePlace {
  /** Identifies the note in all pages that add it. */
  readonly id?: string;
  /** The message that the note follows, by default the last one. */
  readonly message?: KnownMessage;
}

/** Adds a row that tells the user what one of their approval rules did. */
export function addRuleNote(
  live: LiveThread,
  note: RuleNote,
  { id = crypto.randomUUID(), message }: NotePlace = {},
): void {
  const at = Date.now();
  const row: ActivityMessage = {
    id: `rule:${id}`,
    role: "bot",
    kind: "activity",
    at,
    tool: {
      name: "approval-rule",
      spoken: note.text,
      summary: note.detail.split("\n")[0] ?? "",
      ok: note.kind !== "blocked",
    },
    ruleNote: note,
  };
  addRow(live, row, message);
}
