import { readRoomPrompt } from "@shared/rooms/room-note";
import { ownWords } from "@/lib/attachments/request-text";
import { type ComputerState, fastModeOn } from "../local-computer";
import { EXTENSION_PLACE, formatToolCall, THEIR_TAB_HINT } from "./common-rules";

/** Ends with an exception, because `asksForOwnBrowser` also matches reports such as "It's blank in my browser". */
const LEAD =
  "⚠ The user asked you to work in THEIR OWN browser/tabs in this message. Do NOT open your Orvane browser for it (browser_open or browser_do before you are in their tab). If they only mention their browser or tabs, for example to report a problem, ignore this warning.";

const CLAUSE_END = /[.,;:!?\n\r]+|\bbut\b/i;
const OWN_BROWSER =
  /\b(?:my|own)(?:\s+own)?\s+(?:chrome|browser|tabs?|edge|brave)\b|\buse\s+mine\b|\b(?:the\s+)?(?:tab|browser|chrome)\s+(?:i\s+have\s+open|i\s+already\s+have\s+open|i\s+got\s+open)\b/i;
const NEGATION =
  /\b(?:don['’]?t|do\s+not|doesn['’]?t|never|not|no|without|avoid|stop\s+using|instead\s+of|rather\s+than|except)\b/i;
/** The maximum distance between a negation and the phrase that it applies to, in words. */
const NEGATION_REACH = 4;
const DESKTOP_APP = /\b(?:excel|spreadsheet|sheets?|workbook|notepad|terminal|vs\s?code|editor|word)\b/i;

/**
 * A note for a message that asks the bot to use the user's own browser. `state` is undefined if the bot works in the
 * cloud.
 */
export function userBrowserNote(text: string, state: ComputerState | undefined): string | undefined {
  // In a group chat, the message follows a note that quotes the other bots.
  if (!asksForOwnBrowser(ownWords(readRoomPrompt(text)?.text ?? text))) return undefined;
  if (!state) {
    return `${LEAD} This thread runs in your cloud sandbox, which cannot reach their browser, and your sandbox browser is not theirs. Tell them to ${stepToThisPc(text)}, then ask again.`;
  }
  const isFast = fastModeOn(state);
  if (state.chrome.connected) {
    return `${LEAD} Call ${formatToolCall("browser_use_chrome", "{thread}")} FIRST; then ${THEIR_TAB_HINT}, and browser_act / browser_extract${isFast ? " / browser_do" : ""} work in their tab.`;
  }
  if (state.zoravarSupported && state.zoravarControl) {
    const fast = isFast
      ? `${formatToolCall("zoravar_do", "{thread, goal, title, allowUserBrowser: true}")} for multi-step work, or `
      : "";
    return `${LEAD} The Orvane extension is not installed in their Chrome, so work in their browser window on the screen: list_windows, then ${fast}focus_window / click_text / type_into / get_accessibility_tree with allowUserBrowser: true on the first call.`;
  }
  const otherWay = state.zoravarSupported ? ' or to turn on "Apps, mouse and keyboard" there' : "";
  return `${LEAD} You cannot reach their browser right now, because the Orvane extension is not installed in their Chrome. Tell them to install it (${EXTENSION_PLACE})${otherWay}. Do nothing in your own browser meanwhile.`;
}

/** Returns what the user must do to let the bot work on their computer. A group chat's threads can't be moved there. */
export function stepToThisPc(text: string): string {
  return readRoomPrompt(text)
    ? "open a thread with you alone and switch it to This PC in the picker above the message box"
    : "switch this thread to This PC in the picker above the message box";
}

/** Whether a message asks the bot to use the user's own browser. If any clause rules that out, the result is false. */
export function asksForOwnBrowser(text: string): boolean {
  let asks = false;
  for (const clause of text.split(CLAUSE_END)) {
    const match = OWN_BROWSER.exec(clause);
    if (!match) continue;
    const before = clause.slice(0, match.index).trim().split(/\s+/).slice(-NEGATION_REACH);
    if (NEGATION.test(before.join(" "))) return false;
    const isAppTab = /\btabs?\b/i.test(match[0]) && DESKTOP_APP.test(clause);
    if (!isAppTab) asks = true;
  }
  return asks;
}
