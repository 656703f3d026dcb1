// biome-ignore-all lint/performance/useDomNodeTextContent: the rendered text is wanted, without hidden parts

import { setTimeout as wait } from "node:timers/promises";
import { ignored } from "@shared/errors/ignored";
import type { ElementHandle, Page } from "playwright-core";
import { z } from "zod";
import { ToolError } from "../tools/tool";
import { bestMatch } from "./best-match";
import { keepFocus } from "./keep-focus";
import { DIALOG_REFS, elementOf, type ObservedTarget } from "./observation";
import { collectControls } from "./page-controls";
import type { Tab } from "./tab";

/** How long to wait until an element is visible, enabled and not moving. */
const ELEMENT_TIMEOUT_MS = 8000;
const SUGGESTIONS_TIMEOUT_MS = 5000;
const KEYSTROKE_MS = 25;

const KEY_NAMES: Readonly<Record<string, string>> = {
  ...{ ctrl: "Control", control: "Control", cmd: "Meta", command: "Meta", meta: "Meta", alt: "Alt", option: "Alt" },
  ...{ shift: "Shift", esc: "Escape", escape: "Escape", return: "Enter", enter: "Enter", space: "Space", tab: "Tab" },
  ...{ up: "ArrowUp", down: "ArrowDown", left: "ArrowLeft", right: "ArrowRight", del: "Delete", delete: "Delete" },
  ...{ arrowup: "ArrowUp", arrowdown: "ArrowDown", arrowleft: "ArrowLeft", arrowright: "ArrowRight", insert: "Insert" },
  ...{ backspace: "Backspace", pageup: "PageUp", pagedown: "PageDown", home: "Home", end: "End" },
};

export const pageAction = z.object({
  ref: z.string().transform((ref) => ref.replace(/[*[\]\s]/g, "")),
  action: z.enum(["click", "fill", "check", "uncheck", "select", "hover", "press", "upload"]),
  text: z.coerce.string().optional(),
  value: z.union([z.string(), z.number().transform(String), z.array(z.string())]).optional(),
  key: z.string().optional(),
  submit: z.boolean().optional(),
  /** Whether to type the text key by key and click the best matching suggestion. */
  pick: z.boolean().optional(),
});

export type PageAction = z.infer<typeof pageAction>;

/** The result of an action. `verified` is true if the control now has the requested value. */
export interface ActionReport {
  readonly verified?: boolean;
  readonly value?: string;
  /** The text of the clicked suggestion; null if none matched. */
  readonly picked?: string | null;
}

export interface ActionOptions {
  readonly signal: AbortSignal;
  /** Checks the path of a file to upload. Returns its real path. */
  readonly resolveAllowedPath: (path: string) => Promise<string>;
}

/** Performs an action on a control. Waits until the control is visible, enabled and not moving. */
export async function performAction(
  tab: Tab,
  target: ObservedTarget,
  action: PageAction,
  options: ActionOptions,
): Promise<ActionReport> {
  if (!target.place && tab.dialog) return answerDialog(tab, target, action);
  const element = await elementOf(target);
  tab.usedFrame = await element.ownerFrame();
  const hasStartedDownload = action.action === "click" ? await watchDownloadLink(element) : undefined;
  const downloads = Math.max(tab.downloads, tab.expectedDownloads) + 1;
  // A `filechooser` listener prevents the system's file dialog, which would stay open on the user's screen.
  tab.page.on("filechooser", ignoreFileChooser);
  const report = await tab
    .perform(() => keepFocus(() => performOnElement(element, action, options)))
    .catch(async (error) => {
      if (action.action === "press") await releaseModifiers(tab.page);
      throw describeFailure(error, target, action);
    })
    .finally(() => tab.page.off("filechooser", ignoreFileChooser));
  if (hasStartedDownload && (await tab.perform(hasStartedDownload))) tab.expectedDownloads = downloads;
  if (action.submit && !tab.dialog) {
    await tab
      .perform(() => pressKey(element, "Enter", waitOptions(options.signal)))
      .catch((error) => {
        throw describeFailure(error, target, { ...action, action: "press" });
      });
  }
  return report ?? {};
}

function ignoreFileChooser(): void {}

/**
 * Returns a function that checks whether a click on a link to a file has started its download, or undefined if the
 * element is not in such a link. The browser reports the download only once the server responds; until then, the click
 * would seem to have no effect.
 */
async function watchDownloadLink(element: ElementHandle<HTMLElement>): Promise<(() => Promise<boolean>) | undefined> {
  const isDownload = await element.evaluate((part) => {
    const link = part.closest<HTMLAnchorElement>("a[href][download]");
    // Browsers ignore `download` on links to other sites, and open them.
    return link?.origin === location.origin;
  });
  if (!isDownload) return undefined;
  const clicked = await element.evaluateHandle(() => {
    const seen: { event?: Event } = {};
    const listener = (event: Event) => {
      seen.event = event;
    };
    addEventListener("click", listener, { capture: true, once: true });
    return seen;
  });
  return () =>
    clicked
      .evaluate(({ event }) => event?.defaultPrevented === false)
      .catch(ignored("the page has navigated away", false));
}

/** Converts key names such as "ctrl+a" to the browser's. */
export function toBrowserKeys(name: string): string {
  if (name.length === 1) return name;
  const parts = name.split("+").map((part) => KEY_NAMES[part.trim().toLowerCase()] ?? part.trim());
  return parts.map((part) => (/^f\d+$/.test(part) ? part.toUpperCase() : part)).join("+");
}

/**
 * Releases the modifier keys. Call this after a failed press, such as one of an unknown key, because they would stay
 * pressed for all later actions on the page.
 */
export async function releaseModifiers({ keyboard }: Page): Promise<void> {
  for (const key of ["Control", "Alt", "Shift", "Meta"]) await keyboard.up(key).catch(ignored("the page has closed"));
}

async function performOnElement(
  element: ElementHandle<HTMLElement>,
  action: PageAction,
  { signal, resolveAllowedPath }: ActionOptions,
): Promise<ActionReport> {
  const options = waitOptions(signal);
  const text = action.text ?? (Array.isArray(action.value) ? action.value.join(", ") : action.value);
  switch (action.action) {
    case "click":
      await clickControl(element, options);
      return {};
    case "hover":
      await element.hover(options);
      return {};
    case "press":
      await pressKey(element, toBrowserKeys(requireText(action.key ?? text, "press", "key")), options);
      return {};
    case "check":
    case "uncheck": {
      const isChecked = action.action === "check";
      if ((await element.isChecked()) !== isChecked) await clickControl(element, options);
      const isNow = await element.isChecked().catch(ignored("the page has navigated away"));
      return isNow === undefined ? {} : { verified: isNow === isChecked };
    }
    case "select": {
      const names = Array.isArray(action.value) && !action.text ? action.value : [requireText(text, "select", "value")];
      return select(element, names, signal);
    }
    case "upload": {
      requireText(text, "upload", "value");
      const paths = Array.isArray(action.value) ? action.value : [text ?? ""];
      const files = await Promise.all(paths.map(resolveAllowedPath));
      if (!(await element.evaluate((field) => field.matches("[type=file]")))) {
        await uploadWithDialog(element, files, options);
        return {};
      }
      await element.setInputFiles(files, options);
      const count = await element
        .evaluate((field) => (field as HTMLInputElement).files?.length ?? 0)
        .catch(ignored("the page has navigated away"));
      // An empty field is no failure: many pages empty it once they have taken the files.
      return count ? { verified: count === paths.length } : {};
    }
    case "fill": {
      const wanted = requireText(text, "fill", "text");
      if (action.pick) return pickSuggestion(element, wanted, signal);
      await element.fill(wanted, options);
      return { ...(await verifyShownValue(element, wanted)) };
    }
  }
}

interface WaitOptions {
  readonly signal: AbortSignal;
  readonly timeout: number;
}

/**
 * Clicks a control. Uses a script for invisible check boxes, radio buttons and file fields: a click on their visible
 * label could open a link in it, such as "terms and conditions".
 */
async function clickControl(element: ElementHandle<HTMLElement>, options: WaitOptions): Promise<void> {
  const isCovered = await element.evaluate(
    (field) =>
      field.matches("[type=checkbox], [type=radio], [type=file]") &&
      !(field.offsetWidth > 1 && field.checkVisibility({ opacityProperty: true })),
  );
  if (!isCovered) return click(element, options);
  await element.waitForElementState("enabled", options);
  await element.evaluate((field) => field.click());
}

/**
 * Clicks an element. Does not fail if this opens a page that loads slowly: the next observation waits for that page.
 */
async function click(element: ElementHandle, options: WaitOptions): Promise<void> {
  await element.click(options).catch((error: Error) => {
    if (!error.message.includes("waiting for scheduled navigations")) throw error;
    options.signal.throwIfAborted();
  });
}

/** Presses a key on an element. If this opens a page, the next observation waits for that page. */
function pressKey(element: ElementHandle, key: string, options: WaitOptions): Promise<void> {
  return element.press(key, { ...options, noWaitAfter: true });
}

/** Uploads files with a button that opens a file dialog. Some sites create the file field only then. */
async function uploadWithDialog(element: ElementHandle, files: string[], options: WaitOptions): Promise<void> {
  const page = (await element.ownerFrame())?.page();
  const [dialog] = await Promise.all([page?.waitForEvent("filechooser", options), click(element, options)]);
  await dialog?.setFiles(files, options);
}

/** Selects the options with these labels or values, or else the best matching ones. Deselects all others. */
async function select(
  element: ElementHandle<HTMLElement>,
  wanted: readonly string[],
  signal: AbortSignal,
): Promise<ActionReport> {
  const choices = await element.evaluate((field) =>
    field instanceof HTMLSelectElement ? [...field.options].map(({ label, value }) => ({ label, value })) : undefined,
  );
  if (!choices)
    throw new ToolError("FAILED", "This is no list of options. Click it, then click the option that appears.");
  const chosen = wanted.map((text) => {
    const matchesWanted = (name: string) => name.trim().toLowerCase() === text.trim().toLowerCase();
    const choice =
      choices.find(({ label, value }) => matchesWanted(label) || matchesWanted(value)) ??
      bestMatch(choices, ({ label }) => label, text);
    if (!choice) throw new ToolError("FAILED", `There is no option "${text}". The options are in the target's line.`);
    return { index: choices.indexOf(choice), label: choice.label };
  });
  const places = chosen.map(({ index }) => ({ index }));
  await element.selectOption(places, waitOptions(signal));
  const selected = await element
    .evaluate((field) => [...(field as HTMLSelectElement).selectedOptions].map(({ index }) => index))
    .catch(ignored("the page has navigated away"));
  return {
    ...(selected && { verified: chosen.every(({ index }) => selected.includes(index)) }),
    value: chosen.map(({ label }) => label).join(", "),
  };
}

/** Types text key by key, waits for suggestions and clicks the best matching one. */
async function pickSuggestion(
  element: ElementHandle<HTMLElement>,
  text: string,
  signal: AbortSignal,
): Promise<ActionReport> {
  const listed = await element.evaluate((field) =>
    [...((field as HTMLInputElement).list?.options ?? [])].map(({ value }) => value),
  );
  const known = bestMatch(listed, (value) => value, text);
  if (known) {
    await element.fill(known, waitOptions(signal));
    return { ...(await verifyShownValue(element, known)), picked: known };
  }
  const frame = await element.ownerFrame();
  if (!frame) throw new ToolError("STALE_OBSERVATION", "The field is gone. Call browser_observe.");
  const before = await frame.evaluateHandle(collectControls);
  // Try the first part of an address if the full one has no suggestions.
  for (const typed of new Set([text, text.split(/[,(]/, 1)[0]?.trim() || text])) {
    await element.fill("", waitOptions(signal));
    await element.type(typed, { delay: KEYSTROKE_MS, signal });
    const deadline = Date.now() + SUGGESTIONS_TIMEOUT_MS;
    while (Date.now() < deadline) {
      await wait(100, undefined, { signal });
      const now = await frame.evaluateHandle(collectControls);
      const shown = await now.evaluate(
        ({ elements, controls }, known) =>
          controls.map(({ label }, index) => ({
            label,
            index,
            isNew: !known.elements.includes(elements[index] as Element),
          })),
        before,
      );
      const suggestion =
        bestMatch(
          shown.filter(({ isNew }) => isNew),
          ({ label }) => label,
          text,
        ) ??
        (typed === text
          ? undefined
          : bestMatch(
              shown.filter(({ isNew }) => isNew),
              ({ label }) => label,
              typed,
            ));
      const found =
        suggestion &&
        (await now.evaluateHandle(({ elements }, index) => elements[index], suggestion.index)).asElement();
      if (!found) continue;
      // The page may replace the list while it fills; the next iteration then finds the new element.
      const isClicked = await click(found, { timeout: 3000, signal }).then(
        () => true,
        () => false,
      );
      signal.throwIfAborted();
      if (!isClicked) continue;
      await wait(50, undefined, { signal });
      return { verified: true, picked: suggestion.label, value: (await verifyShownValue(element, "")).value ?? "" };
    }
  }
  return { verified: false, picked: null, value: text };
}

/**
 * Reads the displayed value of a field and compares it with the requested one. Compares only letters and digits,
 * because many fields reformat their content.
 */
async function verifyShownValue(element: ElementHandle<HTMLElement>, wanted: string): Promise<ActionReport> {
  const { value, isPassword, isEditor } = await element
    .evaluate((field) => ({
      value: field.isContentEditable ? field.innerText : (field as HTMLInputElement).value,
      isPassword: field.matches("[type=password]"),
      isEditor: field.isContentEditable,
    }))
    .catch(ignored("the page has navigated away", { value: undefined, isPassword: false, isEditor: false }));
  if (value === undefined) return {};
  const lettersAndDigits = (text: string) => text.replace(/[^\p{L}\p{N}]/gu, "").toLowerCase();
  const verified =
    value === wanted || (lettersAndDigits(wanted) !== "" && lettersAndDigits(value) === lettersAndDigits(wanted));
  if (isPassword) return { verified };
  // The `innerText` of an editor has extra line breaks, which a bot would take for empty lines.
  return { verified, value: isEditor && verified ? wanted : value };
}

async function answerDialog(tab: Tab, target: ObservedTarget, action: PageAction): Promise<ActionReport> {
  const { dialog } = tab;
  if (target.ref === DIALOG_REFS.text) {
    tab.dialogText = action.text ?? String(action.value ?? "");
    return { verified: true, value: tab.dialogText };
  }
  tab.dialog = undefined;
  if (target.ref === DIALOG_REFS.accept) await dialog?.accept(tab.dialogText);
  else await dialog?.dismiss();
  return {};
}

function waitOptions(signal: AbortSignal): WaitOptions {
  return { signal, timeout: ELEMENT_TIMEOUT_MS };
}

function requireText(text: string | undefined, action: string, name: string): string {
  if (text === undefined) throw new ToolError("INVALID_ARGUMENTS", `The action "${action}" needs "${name}".`);
  return text;
}

/** Converts a browser error, which contains a long log, to a short reason for the agent. */
function describeFailure(error: unknown, target: ObservedTarget, { action }: PageAction): unknown {
  if (error instanceof ToolError || !(error instanceof Error) || error.name === "AbortError") return error;
  const reasons: readonly [RegExp, string][] = [
    [/intercepts pointer events/, "something else on the page covers it"],
    [/not enabled|disabled/i, "it is disabled"],
    [/not visible|outside of the viewport/, "it is not visible"],
    [/not stable/, "it keeps moving"],
    [/not editable|not an <input>|cannot be filled/i, "no such text can be typed into it"],
    [/not attached|detached/, "the page has replaced it"],
  ];
  const reason = reasons.find(([pattern]) => pattern.test(error.message))?.[1] ?? error.message.split("\n", 1)[0];
  const message = `The action "${action}" on [${target.ref}] ${target.role} "${target.label}" failed: ${reason}.`;
  return new ToolError("FAILED", `${message} Call browser_observe to see the page as it is now.`, "unknown");
}
