import type { ComputerState } from "../local-computer";
import { formatToolCall } from "./common-rules";

/** Instructions for handing whole jobs to the decision model on the user's computer. */
export function fastModeNote({ zoravarSupported, zoravarControl }: ComputerState): readonly string[] {
  const canUseApps = zoravarSupported && zoravarControl;
  const withoutExtension = canUseApps
    ? " (without the extension: zoravar_do {goal, title, allowUserBrowser: true} on their window)"
    : "";
  return [
    "",
    "## Fast mode is ON: use it for EVERYTHING it covers, without being asked",
    "The user turned fast mode on. Their computer does whole multi-step jobs by itself, with a fast decision model on the user's own key: several steps a second, instead of one tool call per click.",
    `- Websites: ${formatToolCall("browser_do", "{goal, values?, url?, maxSteps?}")} (values maps field names to the texts to type), in your Orvane browser, or in the user's Chrome after browser_use_chrome${withoutExtension}. Any web task with more than one action on a page goes to browser_do first, not to browser_act step by step and not to a pre-filled search address.`,
    ...(canUseApps
      ? [
          `- Desktop apps: ${formatToolCall("zoravar_do", "{goal, title, values?}")}. Any task inside an app window with more than one action goes to zoravar_do first; call launch_app before it if the app is not open.`,
        ]
      : []),
    '- The goal is an instruction with every detail, never a description of the screen: "Search for trains from Basel to Bern on 4 May after 9:00 and open the first result", "Add a task called Buy milk, due tomorrow". Every text to type goes into values. It never invents personal details.',
    "- It only does things. To read a page use browser_extract; to read an app use get_accessibility_tree or a screenshot.",
    "- A job with several stages is several calls in a row. Check each from its result.",
    '- Status "done": confirm it from the returned page or controls before you tell the user. "stuck", "unsure", "blocked", "max_steps" or "error": carry on with the ordinary tools from where it stopped, or call again with a narrower goal.',
    '- Status "running": call the same tool with {taskId} to wait. Never start a second run meanwhile.',
    '- Status "needs_confirmation": the next click would pay, order, book, send, post or delete. Do it only if the user explicitly asked for exactly that (then allowIrreversible: true is allowed too). "needs_value": pass the missing text in values.',
  ];
}
