import { MASCOT_QUIPS } from "@/mascot/quips";
import { uncapitalized } from "../activity/wording";

/** The index of the last quip. All desktops share it, so that no quip is shown twice in a row. */
let lastQuip = -1;

/** The text that the mascot says when it is clicked. */
export function mascotChatter(name: string, live: boolean, activity: string, owner?: string): string {
  if (live && activity && Math.random() < 0.25) return `Busy! ${uncapitalized(activity)}.`;
  if (owner && Math.random() < 0.06) return `Hi ${owner}! I'm ${name}.`;
  const drawn = Math.floor(Math.random() * MASCOT_QUIPS.length);
  lastQuip = drawn === lastQuip ? (drawn + 1) % MASCOT_QUIPS.length : drawn;
  return MASCOT_QUIPS[lastQuip] ?? "";
}
