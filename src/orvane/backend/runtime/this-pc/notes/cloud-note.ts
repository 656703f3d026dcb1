import { COMPUTER_CONNECTOR_SLUG } from "@shared/this-pc/connector";
import { PLACE_LINES } from "@shared/this-pc/place-note";
import type { ComputerState } from "../local-computer";
import { stepToThisPc, userBrowserNote } from "./own-browser";

/**
 * The note that precedes a message to a bot in the cloud. `computer` is the state of the user's own computer, if there
 * is one. `isMoved` tells whether the user has moved the thread to the cloud. Earlier notes may then name the user's
 * computer as its place.
 */
export function cloudNote(text: string, computer: ComputerState | undefined, isMoved = false): string | undefined {
  const placement = (isMoved || computer?.paired) && cloudPlacementNote(text, computer?.deviceName);
  const notes = [userBrowserNote(text, undefined), placement].filter(Boolean);
  return notes.length > 0 ? notes.join("\n") : undefined;
}

/** The note that tells the bot not to use the user's computer. */
function cloudPlacementNote(text: string, deviceName = ""): string {
  return [
    `${PLACE_LINES.cloud} The user set this thread to run in your cloud sandbox, not on their computer${deviceName && ` "${deviceName}"`}.`,
    `- Do NOT use the \`${COMPUTER_CONNECTOR_SLUG}\` connector here (fs.*, shell.exec, zoravar.cua.call, browser_* or screen tools on their computer), and do not offer to open things on their screen or save into folders on their computer. Those calls are refused for this thread.`,
    "- Any earlier note in this conversation saying this thread works on their computer no longer applies.",
    `- Do the work with your own tools in your sandbox (its browser, files and shell). If the user wants it done on their computer, tell them to ${stepToThisPc(text)}.`,
  ].join("\n");
}
