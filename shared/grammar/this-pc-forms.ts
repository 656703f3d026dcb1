import { type Form, form } from "./line-forms";

/** The steps that the agent can perform only in a thread that works on the user's own computer. */
export type ThisPcStep =
  | { readonly does: "start-process"; readonly command: string }
  | { readonly does: "show-output" }
  | { readonly does: "stop-process" }
  | { readonly does: "open-page"; readonly address: string }
  | { readonly does: "fill-field"; readonly label: string; readonly text: string }
  | { readonly does: "click-on"; readonly label: string }
  | { readonly does: "read-page" }
  | { readonly does: "take-screenshot" }
  | { readonly does: "use-own-browser" }
  | { readonly does: "do-browser-job"; readonly goal: string }
  | { readonly does: "call-on-computer"; readonly tool: string; readonly input: string };

const group = "Your own computer";

export const THIS_PC_FORMS: readonly Form<ThisPcStep>[] = [
  form(
    "start {program}",
    { group, example: "start `npm run dev`", description: "Starts a program that goes on running" },
    ({ program }) => ({ does: "start-process", command: program }),
  ),
  form(
    "show its output",
    { group, example: "show its output", description: "Repeats what that program has printed" },
    () => ({ does: "show-output" }),
  ),
  form("stop the process", { group, example: "stop the process", description: "Ends that program" }, () => ({
    does: "stop-process",
  })),
  form(
    "open {address} in the browser",
    { group, example: "open `localhost:3000` in the browser", description: "Opens a page in the bot's own browser" },
    ({ address }) => ({ does: "open-page", address }),
  ),
  form(
    "fill {label} with {text}",
    { group, example: 'fill "City" with "Basel"', description: "Fills in a field of the page" },
    ({ label, text }) => ({ does: "fill-field", label, text }),
  ),
  form(
    "click {label}",
    { group, example: 'click "Search"', description: "Clicks a button or link of the page" },
    ({ label }) => ({ does: "click-on", label }),
  ),
  form("read the page", { group, example: "read the page", description: "Repeats the text of the page" }, () => ({
    does: "read-page",
  })),
  form(
    "take a screenshot",
    { group, example: "take a screenshot", description: "Shows the page, or else the screen, in the thread" },
    () => ({ does: "take-screenshot" }),
  ),
  form(
    "use my browser",
    { group, example: "use my browser", description: "Goes on in the tab that you are looking at" },
    () => ({ does: "use-own-browser" }),
  ),
  form(
    "browser job: {lines}",
    {
      group,
      example: "browser job: open the first result",
      description: "Hands a whole job on the page to fast mode",
    },
    ({ lines }) => ({ does: "do-browser-job", goal: lines }),
  ),
  form(
    "on this pc call {tool} with {lines}",
    {
      group,
      example: 'on this PC call `browser_open` with {"url": "localhost:3000"}',
      description: "Calls one of your computer's tools by name",
    },
    ({ tool, lines }) => ({ does: "call-on-computer", tool, input: lines }),
  ),
  form("on this pc call {tool}", undefined, ({ tool }) => ({ does: "call-on-computer", tool, input: "{}" })),
];
