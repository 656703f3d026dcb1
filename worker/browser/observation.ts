import { setTimeout as wait } from "node:timers/promises";
import { ignored } from "@shared/errors/ignored";
import { formatTarget, type PageTarget } from "@shared/this-pc/page-observation";
import type { ElementHandle, Frame, JSHandle, Page } from "playwright-core";
import { ToolError } from "../tools/tool";
import { findJoinedNumbers } from "./joined-numbers";
import {
  type CollectedControls,
  collectControls,
  type PageControl,
  readPageText,
  readShadowText,
} from "./page-controls";
import type { Tab } from "./tab";
import { findUnrenderedEntries } from "./unrendered-entries";

const MAX_TARGETS = 150;
/** The targets reserved for the last visible controls, because dialogs and menus are usually at the end of a page. */
const MAX_LAST_TARGETS = 50;
const MAX_TEXT = 4000;
/** The hints for a long page. An agent that has read it to the end must not go on scrolling down. */
export const MORE_TEXT = {
  below: "The page has more text: use browser_scroll or browser_extract.",
  entriesBelow: "The page may show more entries of a list when you scroll down: use browser_scroll.",
  above: "Only text further up is left out: scroll up, or use browser_extract.",
  entriesAbove: "Only entries further up may be left out: the page shows them when you scroll up.",
} as const;
const MAX_FRAMES = 12;
/** The maximum time to read an embedded page. Its server may never respond, or its script may never end. */
const EMBEDDED_TIMEOUT_MS = 5000;

/** The references for responding to a page's JavaScript dialog. */
export const DIALOG_REFS = { text: "el_1", accept: "el_2", dismiss: "el_3" } as const;

/** The state of a page at one moment. Its references are valid until the next observation of the same tab. */
export interface Observation {
  readonly id: string;
  readonly tab: Tab;
  readonly title: string;
  readonly url: string;
  readonly text: string;
  /** The text of embedded pages, such as a form of another site or the body of an email. */
  readonly embeddedText: string;
  /** What the page has besides `text` and `embeddedText`. */
  readonly moreText: keyof typeof MORE_TEXT | undefined;
  readonly targets: readonly ObservedTarget[];
  /** The number of controls that were omitted on a long page: those farthest from the viewport. */
  readonly omitted: number;
  readonly alerts: readonly string[];
  /** The text of an open JavaScript dialog, which must be answered first. */
  readonly question: string | undefined;
  readonly handles: readonly JSHandle<CollectedControls>[];
}

export interface ObservedTarget extends PageTarget {
  readonly control: PageControl;
  /** The position of the control's element; undefined for the buttons of a dialog. */
  readonly place: { readonly handle: JSHandle<CollectedControls>; readonly index: number } | undefined;
}

/** Observes the page of a tab. `previous` is the last observation of the same tab, which becomes invalid. */
export async function observe(tab: Tab, id: string, previous: Observation | undefined): Promise<Observation> {
  for (const handle of previous?.handles ?? []) handle.dispose().catch(ignored("the page is gone"));
  if (tab.dialog) return observeDialog(tab, id);
  const read = await tab.perform(async () => {
    const [title, body, unrendered, shadowText, main, embedded] = await Promise.all([
      tab.readTitle().catch(ignored("the page is loading something else", "")),
      tab.page.evaluate(readPageText, { limit: MAX_TEXT }).catch(ignored("the page is loading something else")),
      findUnrenderedEntries(tab.page.mainFrame()).catch(ignored("the page is loading something else")),
      tab.page.evaluate(readShadowText, MAX_TEXT).catch(ignored("the page is loading something else", "")),
      readFrame(tab.page.mainFrame(), async (frame) => ({
        ...(await collectFrom(frame)),
        separateNumbers: await findJoinedNumbers(frame),
      })),
      readEmbedded(tab.page, async (frame) => ({
        ...(await frame.evaluate(readPageText, { limit: MAX_TEXT, hiddenAbove: await heightAboveView(frame) })),
        unrendered: await findUnrenderedEntries(frame),
        shadowText: await frame.evaluate(readShadowText, MAX_TEXT),
        ...(await collectFrom(frame)),
        separateNumbers: await findJoinedNumbers(frame),
      })),
    ]);
    const joinedText = [body?.text, shadowText].filter(Boolean).join("\n").slice(0, MAX_TEXT);
    const text = main?.separateNumbers(joinedText) ?? joinedText;
    const embeddedTexts = embedded
      .flatMap((part) => [part.separateNumbers(part.text), part.shadowText])
      .filter(Boolean);
    const embeddedText = embeddedTexts.join("\n").slice(0, MAX_TEXT);
    const isFull = Math.max(text.length, embeddedText.length) >= MAX_TEXT;
    const leftOut = [unrendered, body?.moreText, ...embedded.flatMap((part) => [part.unrendered, part.moreText])];
    return {
      ...{ title, text, embeddedText },
      moreText: isFull
        ? "below"
        : (["below", "entriesBelow", "above", "entriesAbove"] as const).find((kind) => leftOut.includes(kind)),
      parts: [...(main ? [main] : []), ...embedded],
    };
  });
  if (!read) return observeDialog(tab, id);

  const found = read.parts.flatMap(({ handle, controls, separateNumbers }) =>
    controls.map((control, index) => ({ control, place: { handle, index }, separateNumbers })),
  );
  const visible = found.filter(({ control }) => control.isInView);
  const first = visible.splice(0, MAX_TARGETS - MAX_LAST_TARGETS);
  const inView = new Set([...first, ...visible.slice(-MAX_LAST_TARGETS)]);
  const others = found.filter((entry) => !inView.has(entry)).slice(0, MAX_TARGETS - inView.size);
  const kept = new Set([...inView, ...others]);
  const isNew = createNewCheck(previous?.url === tab.page.url() ? previous : undefined);
  return {
    id,
    tab,
    title: read.title,
    url: tab.page.url(),
    text: read.text,
    embeddedText: read.embeddedText,
    moreText: read.moreText,
    targets: found
      .filter((entry) => kept.has(entry))
      .map(({ control, place, separateNumbers }, index) => {
        const { role, value } = control;
        const [label, notes] = [separateNumbers(control.label), control.notes.map(separateNumbers)];
        return { ref: `el_${index + 1}`, role, label, value, notes, isNew: isNew(control), control, place };
      }),
    omitted: found.length - kept.size,
    alerts: tab.takeAlerts(),
    question: undefined,
    handles: read.parts.map(({ handle }) => handle),
  };
}

/** Converts an observation to the form that agents receive. */
export function describeObservation(observation: Observation): Readonly<Record<string, unknown>> {
  const { id, tab, title, url, text, embeddedText, moreText, targets, omitted, alerts, question } = observation;
  return {
    observationId: id,
    pageId: tab.id,
    url,
    title,
    targets: targets.map(formatTarget),
    ...(omitted > 0 && { moreTargets: `${omitted} more controls are out of view: use browser_scroll.` }),
    ...(moreText && { moreText: MORE_TEXT[moreText] }),
    ...(question && { question }),
    ...(alerts.length > 0 && { alerts }),
    pageText: [text, embeddedText].filter(Boolean).join("\n"),
  };
}

/**
 * Returns the element for a reference. If the page has replaced the element, only one with the same `id` is accepted,
 * because an element that merely looks the same may have another function. Also throws an error if the page has reused
 * the element, for example for the next entry of a list.
 */
export async function elementOf(target: ObservedTarget): Promise<ElementHandle<HTMLElement>> {
  const staleElementError = () =>
    new ToolError(
      "STALE_OBSERVATION",
      `[${target.ref}] is no longer on the page. Call browser_observe and use the new references.`,
    );
  if (!target.place) throw staleElementError();
  const { handle, index } = target.place;
  const element = await handle
    .evaluateHandle(({ elements }, place) => elements[place] as HTMLElement | undefined, index)
    .then((found) => found.asElement())
    .catch(ignored("reported below as gone", null));
  if (!element) throw staleElementError();
  if (await element.evaluate(({ isConnected }) => isConnected).catch(ignored("its document is gone", false))) {
    const isSame = handle.evaluate(({ isUnchanged }, place) => isUnchanged(place), index);
    if (await isSame.catch(ignored("its document is gone", false))) return element as ElementHandle<HTMLElement>;
    throw new ToolError(
      "STALE_OBSERVATION",
      `The page has changed what [${target.ref}] ${target.role} "${target.label}" does. Call browser_observe and use the new references.`,
    );
  }

  const frame = await element.ownerFrame().catch(ignored("reported below as gone", null));
  const now = frame && (await collectFrom(frame).catch(ignored("reported below as gone")));
  if (!now) throw staleElementError();
  const { role, label, domId } = target.control;
  const alike = now.controls
    .map((control, place) => ({ control, place }))
    .filter(({ control }) => control.role === role && control.label === label);
  const same = alike.find(({ control }) => domId && control.domId === domId);
  if (same) return elementOf({ ...target, place: { handle: now.handle, index: same.place } });
  if (alike.length === 0) throw staleElementError();
  throw new ToolError(
    "AMBIGUOUS_TARGET",
    `The page has replaced [${target.ref}] ${role} "${label}", and it can't be told whether what looks like it now is the same. Call browser_observe and use the new references.`,
  );
}

/**
 * Returns the visible embedded pages. Invisible ones have no content for the user: sites use them to count visitors.
 */
async function findEmbedded(page: Page): Promise<Frame[]> {
  const embedded = page.frames().filter((frame) => frame.parentFrame());
  const visible = embedded.map((frame) =>
    readFrame(frame, async () => ((await (await frame.frameElement()).isVisible()) ? frame : undefined)),
  );
  return (await Promise.all(visible)).filter((frame) => frame !== undefined).slice(0, MAX_FRAMES);
}

/** Reads the visible embedded pages. */
export async function readEmbedded<Content>(page: Page, read: (frame: Frame) => Promise<Content>): Promise<Content[]> {
  const contents = (await findEmbedded(page)).map((frame) => readFrame(frame, read));
  return (await Promise.all(contents)).filter((content) => content !== undefined);
}

/**
 * Returns the height of the part of a frame that is above the viewport, in pixels. Emails, for example, are often shown
 * in a frame that is as high as their text and scrolls with the page around it.
 */
async function heightAboveView(frame: Frame): Promise<number> {
  const box = await (await frame.frameElement()).boundingBox();
  return Math.max(0, -(box?.y ?? 0));
}

/** Resolves to undefined if the frame is gone, or if an embedded page has not loaded or does not respond. */
export async function readFrame<Content>(
  frame: Frame,
  read: (frame: Frame) => Promise<Content>,
): Promise<Content | undefined> {
  const readLoaded = async () => ((await isDeferred(frame)) ? undefined : await read(frame));
  const content = readLoaded().catch(ignored("the frame is gone"));
  return frame.parentFrame() ? Promise.race([content, wait(EMBEDDED_TIMEOUT_MS, undefined)]) : content;
}

/** Whether an embedded page, such as a video, has not loaded yet because it is out of view. */
async function isDeferred(frame: Frame): Promise<boolean> {
  if (frame.url() || !frame.parentFrame()) return false;
  return (await (await frame.frameElement()).getAttribute("loading")) === "lazy";
}

async function collectFrom(frame: Frame) {
  const handle = await frame.evaluateHandle(collectControls);
  return { handle, controls: await handle.evaluate(({ controls }) => controls) };
}

/**
 * Returns a function that checks whether a control is new since an observation. If there is no previous one, no control
 * counts as new.
 */
function createNewCheck(previous: Observation | undefined): (control: PageControl) => boolean {
  if (!previous) return () => false;
  const known = new Map<string, number>();
  const keyOf = ({ role, label }: PageControl) => `${role} ${label}`;
  for (const { control } of previous.targets) known.set(keyOf(control), (known.get(keyOf(control)) ?? 0) + 1);
  return (control) => {
    const left = known.get(keyOf(control)) ?? 0;
    known.set(keyOf(control), left - 1);
    return left <= 0;
  };
}

function observeDialog(tab: Tab, id: string): Observation {
  const message = tab.question;
  const isPrompt = tab.dialog?.type() === "prompt";
  const target = (ref: string, role: string, label: string, value = ""): ObservedTarget => ({
    ...{ ref, role, label, value, isNew: true, place: undefined },
    control: {
      role,
      label,
      value,
      notes: [],
      domId: "",
      isInView: true,
      isPassword: false,
      isRequired: false,
      submits: "",
    },
  });
  return {
    ...{ id, tab, title: "", url: tab.page.url(), omitted: 0, alerts: tab.takeAlerts(), handles: [] },
    text: message,
    embeddedText: "",
    moreText: undefined,
    question: `The page asks: ${JSON.stringify(message)}. It waits until one of the targets is used.`,
    targets: [
      ...(isPrompt ? [target(DIALOG_REFS.text, "textbox", message, tab.dialogText)] : []),
      target(DIALOG_REFS.accept, "button", "OK"),
      target(DIALOG_REFS.dismiss, "button", "Cancel"),
    ],
  };
}
