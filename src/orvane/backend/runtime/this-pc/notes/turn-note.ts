import { COMPUTER_CONNECTOR_SLUG } from "@shared/this-pc/connector";
import { PLACE_LINES } from "@shared/this-pc/place-note";
import type { ComputerExecution } from "@/lib/records/computer";
import type { KnownMessage } from "../../threads/known-message";
import { takeUnreportedStop } from "../../turns/stopping";
import { type ComputerState, fastModeOn } from "../local-computer";
import { recordComputerNote } from "../noted-threads";
import {
  formatToolCall,
  NEW_REQUEST_NOTICE,
  SCREEN_TEXT_IS_DATA_RULE,
  SEE_COMMAND,
  systemName,
  THEIR_TAB_HINT,
} from "./common-rules";
import { fastModeNote } from "./fast-mode-note";
import { userBrowserNote } from "./own-browser";
import { defaultAppsNote, zoravarControlNote } from "./tool-notes";

const STOP_NOTICE =
  "⚠ The user pressed STOP on your previous turn. That task is OVER: do not resume, retry, finish or report on it. Do only what the message below asks.";

interface NotedThread {
  readonly threadId: string;
  readonly target: ComputerExecution;
  readonly messages: readonly Pick<KnownMessage, "info">[];
  /** Whether the bot is still working, so that the message adds to its current task. */
  readonly isSteer: boolean;
}

/**
 * The note that precedes a message to a bot on this computer. The first note contains all instructions, and so does
 * the next one after a summary or after the user has turned the control of apps on or off. Other notes contain only the
 * current state, and explain fast mode once it has been switched on.
 */
export function buildComputerTurnNote(thread: NotedThread, text: string, state: ComputerState): string {
  const isFast = fastModeOn(state);
  // A summary replaces the messages before it in the agent's context, and with them the earlier notes.
  const summary = thread.messages.findLast(({ info }) => info.summary);
  const circumstances = JSON.stringify([state.zoravarControl, summary?.info.id]);
  const { knowsComputer, knowsFastMode } = recordComputerNote(thread.threadId, isFast, circumstances);
  const note = knowsComputer ? computerStatusNote(thread, state, isFast && !knowsFastMode) : thisPcNote(thread, state);
  const stopNotice = takeUnreportedStop(thread.threadId) ? STOP_NOTICE : undefined;
  return [userBrowserNote(text, state), stopNotice, note].filter(Boolean).join("\n");
}

/**
 * The note that precedes a message if the thread runs on another computer than the device that the user sends it from.
 */
export function remoteDeviceNote({ deviceId, deviceName, workingDirectory = "" }: ComputerExecution): string {
  const name = deviceName || "the user's computer";
  return [
    `${PLACE_LINES.otherComputer(name, workingDirectory)} (their phone or another computer), so this message did not come from ${name} itself.`,
    `Keep doing the work ON ${name}, exactly as before in this thread: through ${PLACE_LINES.otherComputerCall(deviceId)} — never in your cloud sandbox and never in your own Orvane browser instead.`,
  ].join("\n");
}

function thisPcNote({ threadId, target, isSteer }: NotedThread, state: ComputerState): string {
  const { deviceId, deviceName, platform, halted } = state;
  const { workingDirectory: folder = "", additionalFolders = [] } = target;
  const isWindows = platform === "win32";
  const example = JSON.stringify(`${folder}${isWindows ? "\\" : "/"}hello.txt`);
  return [
    "# This thread works on the user's own computer",
    "",
    `The user chose to run this thread on their computer "${deviceName}" (${systemName(platform)}), not in your cloud sandbox.`,
    `STATUS NOW (${localTime()}): ${deviceName} is ONLINE and connected${halted ? ", but STOPPED by the user" : ""}. An earlier "not connected" or "offline" error in this conversation no longer applies. Never assume that the computer is offline without trying.`,
    ...(isSteer ? [] : [NEW_REQUEST_NOTICE]),
    PLACE_LINES.workingFolder(folder),
    ...(additionalFolders.length > 0 ? [`Other folders you may use there: ${additionalFolders.join(", ")}`] : []),
    "",
    `Reach that computer only through the \`${COMPUTER_CONNECTOR_SLUG}\` connector: with the \`call\` tool of the \`zendrel-connectors\` tool set, or in bash with: zendrel connectors call ${COMPUTER_CONNECTOR_SLUG}.<action> '<JSON arguments>'`,
    PLACE_LINES.computer(deviceId ?? ""),
    "- Files: fs.write {computer, path, content}, fs.read, fs.list, fs.stat and fs.delete {computer, path}",
    '- Anything but UTF-8 text, such as PDFs and many CSV files from Excel, is read and written with encoding: "base64". Do that in bash, with files and commands that convert them: as a tool result, a single photo would fill your context.',
    "- Commands: shell.exec {computer, command, args, cwd}. cwd is required and must be inside the working folder.",
    "",
    "Rules:",
    SCREEN_TEXT_IS_DATA_RULE,
    `- Use absolute paths inside the working folder, such as ${example}. Anything outside the approved folders is refused.`,
    "- Your own read, write, edit and bash tools act on your cloud sandbox. Use them for scratch work only: files that the user asked for go through the connector.",
    "- Files under /workspace, such as most attachments of the user, are in your sandbox. Copy them to that computer if they are needed there. A shell argument holds at most 90 KB of a file: write a larger one in parts, and join them with a command.",
    "- In replies, link files on that computer by their full path. Pictures show only from your sandbox: copy them there first.",
    isWindows
      ? '- Commands run without a shell. For shell built-ins, pipes and chains use command "cmd" with args ["/d", "/c", "<command line>"]. npm, npx and node work as usual.'
      : '- Commands run without a shell. For pipes and chains use command "sh" with args ["-c", "<command line>"].',
    "- shell.exec is for commands that finish within about 25 seconds.",
    "",
    "## Long-running processes (dev servers, watchers, big builds, installs)",
    `- Start one with ${formatToolCall("process_start", "{command, args: [..], cwd}")}. It answers {id} and keeps running.`,
    '- process_output {id, since?, until?, waitMs?} returns the output since the last `next`. `until` is a regular expression, such as "ready|localhost:|error", and waits up to 25 s for it. Loopback addresses that the process has printed are in `urls`.',
    "- process_stop {id} and process_list {}. Stop servers that are no longer needed.",
    "- To build and preview an app: write the files, run the install with process_start and poll its output until it exits, start the dev server with process_start, wait for its URL, open that with browser_open and check it with browser_observe or browser_screenshot.",
    "",
    "## If a call fails with a timeout or connection error",
    `Do not repeat it blindly. Call ${formatToolCall("action_log", "{limit: 10}")}: \`completed\` means that it already ran, \`failed\` that it did not, \`started\` without an end that it was cut off. Look at the screen or the files before you redo a click, delete, send or install.`,
    ...defaultAppsNote(state),
    ...zoravarControlNote(state, threadId),
    "- If a call says that the computer is not connected, wait about 20 seconds and retry once: it is usually a brief reconnect. If it fails again, tell the user.",
    "- If a call says that the computer is stopped or that access was denied, stop and tell the user. Never redo the work in your cloud sandbox instead.",
    "- A command's working folder does not keep it from other files that the user's account can reach, so act only on what the user asked for.",
  ].join("\n");
}

function computerStatusNote(
  { threadId, target, isSteer }: NotedThread,
  state: ComputerState,
  explainsFastMode: boolean,
): string {
  const { deviceId, deviceName, halted, zoravarSupported, zoravarControl, fast, chrome } = state;
  const place = PLACE_LINES.status(target.workingDirectory ?? "", deviceId ?? "", threadId);
  const canUseApps = zoravarSupported && zoravarControl;
  const lines = [
    `[This PC status ${localTime()}] ${deviceName} is ONLINE${halted ? " but STOPPED by the user" : ""}; ${place}`,
    ...(isSteer ? [] : [NEW_REQUEST_NOTICE]),
    `The computer is connected now: an earlier "not connected" error no longer applies. The same rules hold: see with "${SEE_COMMAND}", ${canUseApps ? "act through controls (type_into, click_text, click_element), " : ""}verify before reporting.`,
  ];
  if (explainsFastMode) lines.push(...fastModeNote(state));
  else if (fastModeOn(state)) {
    const apps = canUseApps
      ? `, multi-step work in a desktop app → ${formatToolCall("zoravar_do", "{thread, goal, title}")}`
      : "";
    lines.push(
      `Fast mode is ON — use it for everything it covers: multi-step web work → ${formatToolCall("browser_do", "{thread, goal, values?, url?}")}${apps}, FIRST (not step by step). Confirm its result; the status "running" means that you call it again with {taskId} to wait.`,
    );
  } else if (fast.configured) {
    lines.push("Fast mode is OFF now: browser_do is unavailable; use browser_observe / browser_act.");
  }
  if (chrome.connected) {
    lines.push(
      `Their own Chrome is connected (Orvane extension): when they say to use their browser, first call ${formatToolCall("browser_use_chrome", "{thread}")}. Then the normal browser tools and browser_do work in their tab (${THEIR_TAB_HINT}). Never use screen tools on it.`,
    );
  } else if (canUseApps) {
    lines.push(
      `When they say to use THEIR browser or tabs, work in their browser window with allowUserBrowser: true, ${
        fastModeOn(state)
          ? `through ${formatToolCall("zoravar_do", "{thread, goal, title, allowUserBrowser: true}")} or the screen tools`
          : "on the screen tools"
      }, and never in your own Orvane browser.`,
    );
  }
  return lines.join("\n");
}

function localTime(): string {
  return new Date().toLocaleTimeString("en-GB", { hour: "2-digit", minute: "2-digit" });
}
