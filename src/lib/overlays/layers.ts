import { belongsToComposition } from "@/lib/keyboard/composition";
import { pushBackHandler } from "./back-handlers";
import { focusFirstOf, tabTarget } from "./focus";

/**
 * Everything that stands open over the page, in the order in which it was opened. Keys belong to the topmost layer
 * alone: what has focus inside it may use a key first, and the page below never sees an Escape that closed a layer.
 */
const layers: Layer[] = [];

export interface Layer {
  readonly panel: HTMLElement;
  /** Keeps the page out of reach; a press on it closes the layer. A layer without one closes with any press elsewhere. */
  readonly backdrop?: HTMLElement | null;
  /** Its own click toggles the layer, so that a press on it must not close the layer before. */
  readonly opener?: Element | null;
  /** Tab goes round inside, or closes the layer and goes on from where it was opened. */
  readonly tab: "cycles" | "closes";
  /** Where focus was when the layer opened, and where it goes from there if that has gone: see `wayBack`. */
  readonly wayBack: readonly HTMLElement[];
  close(): void;
}

/** Puts a layer on top of the others; the answer takes it off. */
export function openLayer(layer: Layer): () => void {
  if (layers.length === 0) listen();
  layers.push(layer);
  const removeBackHandler = pushBackHandler(() => layer.close());
  const { backdrop } = layer;
  const pressBackdrop = (event: Event) => {
    if (event.target !== backdrop) return;
    event.preventDefault(); // neither takes the focus away nor goes on as a click on what lies below
    if (!isPressTaken && layers.at(-1) === layer) layer.close();
  };
  backdrop?.addEventListener("mousedown", pressBackdrop);
  backdrop?.addEventListener("touchstart", pressBackdrop, { passive: false });
  return () => {
    backdrop?.removeEventListener("mousedown", pressBackdrop);
    backdrop?.removeEventListener("touchstart", pressBackdrop);
    removeBackHandler();
    layers.splice(layers.indexOf(layer), 1);
    if (layers.length === 0) stopListening();
  };
}

/** Whether a dialog or sheet keeps the page out of reach. Shortcuts of the page rest meanwhile. */
export function isPageCovered(): boolean {
  return layers.some((layer) => layer.backdrop);
}

/** Closes what stands open without keeping the page out of reach. */
export function closeMenus(): void {
  for (const layer of layers.toReversed()) if (!layer.backdrop) layer.close();
}

/** What has focus now, followed by the way back of the layer it is in: that layer may be gone when focus returns. */
export function wayBack(): readonly HTMLElement[] {
  const focused = document.activeElement;
  if (!(focused instanceof HTMLElement) || focused === document.body) return [];
  const layer = layers.findLast(({ panel }) => panel.contains(focused));
  return layer ? [focused, ...layer.wayBack] : [focused];
}

function listen(): void {
  window.addEventListener("keydown", answerKeyOutside, true);
  document.addEventListener("keydown", answerKeyInside);
  window.addEventListener("pointerdown", closeLightLayers, true);
}

function stopListening(): void {
  window.removeEventListener("keydown", answerKeyOutside, true);
  document.removeEventListener("keydown", answerKeyInside);
  window.removeEventListener("pointerdown", closeLightLayers, true);
}

/** On the way down, before the page has seen the key. */
function answerKeyOutside(event: KeyboardEvent): void {
  const layer = layers.at(-1);
  if (layer && !isInside(layer, event)) answerKey(layer, event);
}

/** On the way up, after everything inside the layer. */
function answerKeyInside(event: KeyboardEvent): void {
  const layer = layers.at(-1);
  if (layer && isInside(layer, event)) answerKey(layer, event);
}

function answerKey(layer: Layer, event: KeyboardEvent): void {
  if (event.defaultPrevented || belongsToComposition(event)) return;
  if (event.key === "Escape") {
    event.preventDefault();
    event.stopPropagation();
    layer.close();
  }
  if (event.key === "Tab" && !event.ctrlKey && !event.altKey && !event.metaKey) answerTab(layer, event);
}

function answerTab(layer: Layer, event: KeyboardEvent): void {
  if (!layer.backdrop && !isInside(layer, event)) return;
  if (layer.tab === "closes") {
    const below = layers[layers.indexOf(layer) - 1];
    layer.close();
    focusFirstOf(layer.wayBack);
    if (below) keepTabInside(below, event);
    return;
  }
  keepTabInside(layer, event);
}

function keepTabInside(layer: Layer, event: KeyboardEvent): void {
  if (!layer.backdrop && !layer.panel.contains(document.activeElement)) return;
  const target = tabTarget(layer.panel, event.shiftKey);
  if (!target) return;
  event.preventDefault();
  target.focus();
}

/** One press closes one thing: after a menu has closed, the same press spares the dialog below. */
let isPressTaken = false;

function closeLightLayers(event: PointerEvent): void {
  isPressTaken = false;
  const pressed = event.target;
  // The guided tour points at open menus, and pressing its card must leave them open.
  if (!(pressed instanceof Element) || pressed.closest("[data-tour-card]")) return;
  for (const layer of layers.toReversed()) {
    if (layer.backdrop || layer.panel.contains(pressed) || layer.opener?.contains(pressed)) return;
    isPressTaken = true;
    layer.close();
  }
}

function isInside(layer: Layer, event: Event): boolean {
  return event.target instanceof Node && layer.panel.contains(event.target);
}
