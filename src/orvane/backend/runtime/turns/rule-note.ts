import { ruleNoteTexts } from "@/lib/approvals/rule-note-texts";
import type { ActivityMessage, NoteWording, RuleNote } from "@/lib/records/message";
import type { KnownMessage } from "../threads/known-message";
import type { LiveThread } from "../threads/live-threads";
import { addRow } from "./publish";

/** Adds a row that explains to the user why the bot stopped. */
export function addBlockedNote(live: LiveThread, wording: NoteWording): void {
  addRuleNote(live, { kind: "blocked", ...ruleNoteTexts(wording), wording });
}

/** Adds a row that tells the user what one of their approval rules did, by default after the last message. */
export function addRuleNote(live: LiveThread, note: RuleNote, message?: KnownMessage): void {
  const at = Date.now();
  const row: ActivityMessage = {
    id: `rule:${at}:${Math.random().toString(36).slice(2, 7).padEnd(5, "0")}`,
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
