import type { ComputerState } from "../local-computer";
import { browserToolsNote } from "./browser-note";
import { formatToolCall, SCREEN_TEXT_IS_DATA_RULE, SEE_COMMAND, systemName } from "./common-rules";

const OUTCOME_RULE =
  '- Every result carries `outcome` {actionId, status: succeeded|failed|cancelled|unknown, effect: applied|none|unknown}. You may pass your own "actionId" in args: the same actionId delivered twice returns the first result instead of acting twice.';

/** Instructions for using the apps that the user prefers. */
export function defaultAppsNote({ defaults }: ComputerState): readonly string[] {
  if (!defaults) return [];
  const chosenProgram = (role: "browser" | "editor" | "terminal") =>
    defaults.options[role].find(({ id }) => id === defaults[role])?.name;
  const browser = chosenProgram("browser");
  const editor = chosenProgram("editor");
  const terminal = chosenProgram("terminal");
  const lines = [
    browser &&
      `- Websites: use ${browser} (launch_app {name: "browser"} opens it; browser_open uses it when it is a Chromium browser).`,
    editor && `- Code and text files: open them in ${editor} (launch_app {name: "editor", args: "<path>"}).`,
    terminal &&
      `- A visible terminal: ${terminal} (launch_app {name: "terminal"}). For commands you run yourself, use the shell.exec action (its own action, never a zoravar.cua.call tool) or the process_start tool.`,
  ].filter((line) => line !== undefined);
  return lines.length > 0 ? ["", "## The user's app choices on this computer", ...lines] : [];
}

/** Instructions for using the screen, mouse and keyboard, limited to what this computer supports. */
export function zoravarControlNote(state: ComputerState, threadId: string): readonly string[] {
  const { platform, zoravarSupported, zoravarControl } = state;
  const threadRule = `- Every browser and process call carries "thread": "${threadId}" inside args (the exact id; a call without it is refused).`;
  if (!zoravarSupported) {
    return [
      "",
      `## This computer runs ${systemName(platform)}: no screen, mouse or keyboard control here yet`,
      "Screenshot/click/type/launch_app/list_windows are NOT available on this computer (they answer UNSUPPORTED). Websites: use the browser tools below. Files and commands: fs/shell/process tools. Apps you cannot reach this way: tell the user.",
      threadRule,
      OUTCOME_RULE,
      SCREEN_TEXT_IS_DATA_RULE,
      ...browserToolsNote(state),
    ];
  }
  if (!zoravarControl) {
    return [
      "",
      'Apps, mouse and keyboard control is turned OFF on this computer. If the task needs it, ask the user to turn on "Apps, mouse and keyboard" in the folder menu above the message box.',
      threadRule,
    ];
  }
  const isMac = platform === "darwin";
  return [
    "",
    "## Using apps, the mouse and the keyboard on this computer",
    "You CAN SEE the user's screen and operate it. The user sees a purple glow around the screen while you do, and can press Stop at any time.",
    `- How to see: your read tool cannot show images here (they are dropped on the way). To look at a screenshot, run: ${SEE_COMMAND} <screenshot path> "<what you need to know>". A vision model then describes exactly what is on the screen: text verbatim, buttons with positions, images and what they show. Use it after launching apps, before clicking something that you have not located yet, and always before you tell the user a result.`,
    "- Every mouse, keyboard, app and window action returns `screenshot` (a path) and textOnScreen. Check them before the next step. Never guess what is on the screen.",
    `- Switch apps without screenshots: ${formatToolCall("list_windows", "{}")} lists the open windows front to back, with the focused one marked; ${formatToolCall("focus_window", "{title}")} matches by title or app name and returns \`focusedNow\`, which you can trust.`,
    `- Click by text: ${formatToolCall("click_text", "{text, title?, occurrence?, double?}")} finds that exact visible text (read at full resolution) and clicks its centre. It is the most accurate way to press any labelled button, link, menu or tab in any app or game. ${formatToolCall("find_text", "{text}")} lists matches without clicking.`,
    `- Work through the app's controls, not pixels: ${formatToolCall("find_element", "{title, query}")} returns numbered controls; ${formatToolCall("type_into", "{title, query, text, submit: true}")} brings the app forward, puts the cursor in that box, types, and reports \`valueAfterTyping\` and \`verified\`; click_element {id} presses buttons. Pixel clicks are the last resort.`,
    "- Every screenshot result also carries textOnScreen (the exact text, with a click point per line), focusedWindow, openWindows and visibleControls. These are exact: base what you say on them. If you cannot tell what a picture shows, say so.",
    SCREEN_TEXT_IS_DATA_RULE,
    "- Report only what you verified (`verified` is true, or it is visible in the latest screenshot). Otherwise say what you tried and what the screen shows.",
    "- Never type with type_text while Orvane's own window is in front. Use type_into, or focus_window first.",
    ...(isMac
      ? [
          `- This is a Mac: shortcuts use cmd (cmd+c, cmd+v, cmd+a, cmd+q, cmd+tab); Alt+F4 and the Windows key do not exist; menu bar items are at the top. An empty or black screenshot, or list_windows without titles, means that Screen Recording is not granted; clicks, typing or controls that do nothing mean that Accessibility is not granted. Then call ${formatToolCall("check_permissions", "{}")} (it asks macOS to prompt), tell the user to enable Orvane Zoravar under System Settings → Privacy & Security → Screen Recording and Accessibility, and call check_permissions again, which picks the grant up. If it still says missing, the user restarts Orvane Zoravar.`,
        ]
      : []),
    "- Open apps and games with launch_app {name}, which finds installed apps by name like the Start menu. list_apps {installed: true, query?} shows what is installed. Never launch apps with shell commands.",
    `- ${formatToolCall("screenshot", "{}")} answers {path, width, height}; look at the picture at that path as described above. With several monitors it shows all of them as arranged ("layout" says where each display N sits; on Windows each is outlined and labelled "Screen N"). Look there before you assume that a window is not open.`,
    `- ${formatToolCall("screenshot", "{display: N}")} gives one monitor, sharper, and later looks stay on it; ${formatToolCall("screenshot", "{}")} returns to all screens. Use zoom {x, y, w, h} on the latest picture for small text. Clicks always use the coordinates of the latest picture.`,
    `- Every desktop, browser and process call carries "thread": "${threadId}" inside args (the exact id; a call without it is refused). Only one thread controls the screen at a time: if a call says that it waits for desktop control, retry after a wait, or tell the user.`,
    OUTCOME_RULE,
    "- Coordinates for click, move, drag and scroll are pixels in the most recent screenshot or zoom. Take a new screenshot after anything changes.",
    `- See clearly: a full-screen screenshot is shrunk. ${formatToolCall("screenshot", "{window: true}")} captures just the focused app, sharply; ${formatToolCall("zoom", "{x, y, w, h}")} captures a box of the latest image again at full sharpness. Zoom before you read small text or judge a result.`,
    `- Mouse: ${formatToolCall("click", "{x, y}")} (button: "right" | "middle", clicks: 2), ${formatToolCall("double_click", "{x, y}")}, ${formatToolCall("drag", "{x, y, toX, toY}")}, ${formatToolCall("scroll", "{x, y, dy}")} (dy > 0 scrolls down).`,
    `- Keyboard: ${formatToolCall("type_text", "{text}")}, ${formatToolCall("press_key", "{key}")} (Enter, Escape, Tab, Backspace, arrows, F1–F12), ${formatToolCall("hotkey", "{keys}")}, for example keys: ["${isMac ? "cmd" : "ctrl"}", "l"].`,
    `- Apps and windows: ${formatToolCall("launch_app", "{name}")} (${isMac ? "TextEdit, Finder, Terminal, Spotify or a full path" : "notepad, calc, explorer, Spotify or a full path"}), ${formatToolCall("list_windows", "{}")}, ${formatToolCall("focus_window", "{title}")}. Not for websites: a web address opens in your own browser (browser_open).`,
    `- Native controls: ${formatToolCall("get_accessibility_tree", "{title?}")} lists buttons and fields with ids and centres; ${formatToolCall("click_element", "{id}")} and ${formatToolCall("set_value", "{id, value}")} act on them without guessing pixels.`,
    ...browserToolsNote(state),
    "- Use the screenshot and the mouse only for what the browser tools cannot reach (native dialogs, other apps).",
    "- The loop: look (screenshot or accessibility tree), act, look again to confirm. After a Stop, take a fresh screenshot before anything else.",
    "- Prefer the fs and shell tools for files and code, and the accessibility tree for native apps. Click pixels only when nothing better exists.",
    "- Passwords and secrets: type one only when the user gives the exact text in this conversation and asks for it, then with type_into and without a lecture. Never invent, guess, reuse or look up passwords, and never copy secrets from files or other apps. Do not submit payments or purchases, send messages or delete things unless the user clearly asked.",
  ];
}
