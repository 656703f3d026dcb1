import { type ComputerState, fastModeOn } from "../local-computer";
import { EXTENSION_PLACE, formatToolCall, SEE_COMMAND, THEIR_TAB_HINT } from "./common-rules";
import { fastModeNote } from "./fast-mode-note";

/** Instructions for using web sites on the user's computer. */
export function browserToolsNote(state: ComputerState): readonly string[] {
  return [
    "",
    "## Websites: use the browser tools, not mouse clicks",
    "A dedicated Orvane browser for this thread (its own profile — not the user's signed-in browser), driven by observation references:",
    `- ${formatToolCall("browser_open", "{url, newTab?}")} opens the page and returns an observation {observationId, pageId, targets}. targets is a list of references such as [el_3], with the element's role, label and value.`,
    `- ${formatToolCall("browser_observe", "{}")} gives a fresh observation. References (el_N) belong to that observation of that page only.`,
    `- ${formatToolCall("browser_act", "{observationId, ref, action, text, submit?}")} with action "click", "fill", "check", "uncheck", "select" (value), "hover", "press" (key) or "upload" (value: a path). fill sets the whole field at once and returns \`verified\`. The browser waits until the element is visible, enabled and still, so never sleep.`,
    `- A whole form in one call: ${formatToolCall("browser_act", "{observationId, actions: [...]}")} with one {ref, action, text or value, pick?} per field runs them in order against that observation, and stops early when one fails or the page navigates ("ran k of n"). Batch everything that you already know.`,
    "- Autocomplete fields (city, airport, address, product, person): fill with pick: true types like a person and clicks the best-matching suggestion, then reports `picked` and the field's value. Without pick the suggestions stay open.",
    "- In targets a leading * marks an element that appeared since the previous look (suggestions, a menu or date picker, a dialog). It is usually the next thing to act on.",
    "- Every browser_open, browser_act, browser_press and browser_scroll result already holds the page after it (a new observationId, targets and pageText). Act on those references, never call browser_observe right after an action, and read pageText before you reach for browser_extract or a screenshot: each extra call costs the user a full turn of waiting.",
    "- STALE_OBSERVATION or AMBIGUOUS_TARGET means that the page changed: observe again and use the new references. It never picks a similar-looking element itself.",
    "- By default websites go in this Orvane browser (browser_open {url}), not in the user's own Chrome, Edge or Firefox, and not through launch_app.",
    ownBrowserRule(state),
    "- Drive the Orvane browser window only with these browser_* tools, never with screen tools (click, type_text, click_text, type_into, find_element, get_accessibility_tree, zoom): those are many times slower and miss fields that browser_act fills in one call. If you cannot find a text box: browser_observe, then browser_act fill on its reference.",
    "- To read a page use browser_extract (instant text) rather than a screenshot and see.py. Take a screenshot only when the layout or an image itself matters.",
    "- When a site opens a new tab, the browser follows it (browser_tabs shows all tabs; browser_switch_tab {pageId} picks one).",
    `- ${formatToolCall("browser_extract", '{mode?: "text" | "links" | "tables", selector?}')} gives readable content to summarise or structure.`,
    `- browser_scroll {direction, amount, ref?}, browser_back, browser_tabs (a stable pageId per tab), browser_switch_tab {pageId}, browser_screenshot (a path to look at with ${SEE_COMMAND} <path> "<question>").`,
    '- After an uncertain outcome (a timeout, a result with effect "unknown") never repeat a submit, purchase, message or delete: observe the page first.',
    ...(fastModeOn(state) ? fastModeNote(state) : []),
  ];
}

function ownBrowserRule(state: ComputerState): string {
  const request =
    '- The user\'s own browser, when they ask for it ("my browser", "my Chrome", "my tabs", "the one I have open", "on my desktop", "use mine", "not yours"):';
  if (state.chrome.connected) {
    return `${request} call ${formatToolCall("browser_use_chrome", "{}")} first. The Orvane extension in their Chrome hands over the tab that they are looking at, with their logins. From then on every browser tool (browser_act with batches, fill with pick, browser_extract) and browser_do work in their tab exactly as in your own browser. To go to a website there: ${THEIR_TAB_HINT}. Use no screen tools on their browser, and never close their tabs (closing one only releases it). ${formatToolCall("browser_use_orvane", "{}")} hands the tab back. When a site wants a login, a code or a CAPTCHA there, ask the user and continue.`;
  }
  if (!state.zoravarSupported) {
    return `${request} you cannot reach it without the Orvane extension in their Chrome. Tell them to install it (${EXTENSION_PLACE}).`;
  }
  const fast = fastModeOn(state)
    ? `with ${formatToolCall("zoravar_do", "{goal, title, allowUserBrowser: true}")}, or `
    : "";
  return `${request} do exactly that and nothing else. list_windows, focus_window {title} on their browser window, then work there ${fast}with get_accessibility_tree, click_element, type_into, click_text and screenshot, passing allowUserBrowser: true on the first such call (it is remembered for the task). A USE_BROWSER_TOOLS refusal on their window means that you forgot allowUserBrowser; it never means that you move the task to your own browser. Never open your own browser for that task, and do not ask again. The user solves a CAPTCHA or human check there on their screen. Tell them once that installing the Orvane extension for Chrome (${EXTENSION_PLACE}) makes this fast and precise.`;
}
