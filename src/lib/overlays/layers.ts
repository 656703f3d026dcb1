import { isImeComposing } from "@/lib/keyboard/composition";
import { pushBackHandler } from "./back-handlers";
import { focusFirstOf, nextTabTarget } from "./focus";

/**
 * The stack of open overlays, in opening order. Only the topmost handles keys. The focused element inside it can handle
 * a key first, and an Escape that closes a layer never reaches the page.
 */
const layers: Layer[] = [];

export interface Layer {
  readonly panel: HTMLElement;
  /**
   * Makes the layer modal. Pressing the backdrop closes the layer. A layer without a backdrop closes on any outside
   * press.
   */
  readonly backdrop?: HTMLElement | null;
  /**
   * The control that toggles the layer. Pressing it does not count as an outside press: that would close the layer, and
   * the click would then reopen it.
   */
  readonly opener?: Element | null;
  /** Whether Tab wraps inside the layer, or closes it and continues from its opener. */
  readonly tab: "cycles" | "closes";
  /** The elements to return focus to, in order of preference: see `focusReturnTargets`. */
  readonly focusReturnTargets: readonly HTMLElement[];
  close(): void;
}

/** Pushes a layer onto the stack. Returns the function that removes it. */
export function openLayer(layer: Layer): () => void {
  if (layers.length === 0) addInputListeners();
  layers.push(layer);
  emitChange();
  const removeBackHandler = pushBackHandler(() => layer.close());
  const { backdrop } = layer;
  const handleBackdropPress = (event: Event) => {
    if (event.target !== backdrop) return;
    event.preventDefault(); // prevents a focus change and a click on the element underneath
    if (!isPressHandled && layers.at(-1) === layer) layer.close();
  };
  backdrop?.addEventListener("mousedown", handleBackdropPress);
  backdrop?.addEventListener("touchstart", handleBackdropPress, { passive: false });
  return () => {
    backdrop?.removeEventListener("mousedown", handleBackdropPress);
    backdrop?.removeEventListener("touchstart", handleBackdropPress);
    removeBackHandler();
    layers.splice(layers.indexOf(layer), 1);
    if (layers.length === 0) removeInputListeners();
    emitChange();
  };
}

const changeListeners = new Set<() => void>();

/** Calls the listener whenever a layer opens or closes. Returns the function that stops it. */
export function subscribeToLayers(listener: () => void): () => void {
  changeListeners.add(listener);
  return () => changeListeners.delete(listener);
}

function emitChange(): void {
  for (const listener of changeListeners) listener();
}

/** Whether a modal layer is open. Page shortcuts are disabled while one is. */
export function isPageCovered(): boolean {
  return layers.some((layer) => layer.backdrop);
}

/** Whether a modal layer is open that the guided tour does not explain. */
export function isTourCovered(): boolean {
  return layers.some(
    ({ backdrop, panel }) => backdrop && !panel.matches("[data-tour]") && !panel.querySelector("[data-tour]"),
  );
}

/** Whether any layer is open, modal or not. */
export function hasOpenLayer(): boolean {
  return layers.length > 0;
}

/** Whether the element is in an open menu or another non-modal layer. */
export function isInMenu(target: EventTarget | null): boolean {
  return target instanceof Node && layers.some(({ backdrop, panel }) => !backdrop && panel.contains(target));
}

/** Closes all non-modal layers. */
export function closeMenus(): void {
  for (const layer of layers.toReversed()) if (!layer.backdrop) closeMenu(layer);
}

/**
 * The focused element, followed by the return targets of its layer, which may have closed by the time focus returns.
 */
export function focusReturnTargets(): readonly HTMLElement[] {
  const focused = document.activeElement;
  if (!(focused instanceof HTMLElement) || focused === document.body) return [];
  const layer = layers.findLast(({ panel }) => panel.contains(focused));
  return layer ? [focused, ...layer.focusReturnTargets] : [focused];
}

function addInputListeners(): void {
  window.addEventListener("keydown", handleKeyOutside, true);
  document.addEventListener("keydown", handleKeyInside);
  window.addEventListener("pointerdown", closeNonModalLayers, true);
}

function removeInputListeners(): void {
  window.removeEventListener("keydown", handleKeyOutside, true);
  document.removeEventListener("keydown", handleKeyInside);
  window.removeEventListener("pointerdown", closeNonModalLayers, true);
}

/** Handles keys in the capture phase, before the page gets them, if the focus is outside the top layer. */
function handleKeyOutside(event: KeyboardEvent): void {
  const layer = layers.at(-1);
  if (layer && !isInside(layer, event)) handleKey(layer, event);
}

/** Handles keys in the bubble phase, after the handlers inside the layer. */
function handleKeyInside(event: KeyboardEvent): void {
  const layer = layers.at(-1);
  if (layer && isInside(layer, event)) handleKey(layer, event);
}

function handleKey(layer: Layer, event: KeyboardEvent): void {
  if (event.defaultPrevented || isImeComposing(event)) return;
  if (event.key === "Escape" && !isAboveLayers(event.target)) {
    event.preventDefault();
    event.stopPropagation();
    layer.close();
  }
  if (event.key === "Tab" && !event.ctrlKey && !event.altKey && !event.metaKey) handleTab(layer, event);
}

function handleTab(layer: Layer, event: KeyboardEvent): void {
  if (!layer.backdrop && !isInside(layer, event)) return;
  if (layer.tab === "closes") {
    const below = layers[layers.indexOf(layer) - 1];
    layer.close();
    focusFirstOf(layer.focusReturnTargets);
    if (below) keepTabInside(below, event);
    return;
  }
  keepTabInside(layer, event);
}

function keepTabInside(layer: Layer, event: KeyboardEvent): void {
  if (!layer.backdrop && !layer.panel.contains(document.activeElement)) return;
  const above = layer.backdrop ? document.querySelectorAll<HTMLElement>(ABOVE_LAYERS) : [];
  const target = nextTabTarget([layer.panel, ...above], event.shiftKey);
  if (!target) return;
  event.preventDefault();
  target.focus();
}

/** Set when a press has closed a menu, so that the same press does not also close the dialog below. */
let isPressHandled = false;

function closeNonModalLayers(event: PointerEvent): void {
  isPressHandled = false;
  const pressed = event.target;
  if (!(pressed instanceof Element) || isAboveLayers(pressed)) return;
  for (const layer of layers.toReversed()) {
    const opener = layer.opener?.closest("label") ?? layer.opener; // pressing a label also clicks its control
    if (layer.backdrop || layer.panel.contains(pressed) || opener?.contains(pressed)) return;
    isPressHandled = true;
    closeMenu(layer);
  }
}

/**
 * Closes a non-modal layer. First blurs the text field in it, because a field for a name saves on blur and not on
 * unmount.
 */
function closeMenu(layer: Layer): void {
  const { activeElement } = document;
  if (activeElement instanceof HTMLInputElement && layer.panel.contains(activeElement)) activeElement.blur();
  layer.close();
}

/**
 * Selects the guided tour's card and the notices, which are displayed above all layers. Pressing them does not close
 * any layer, and Tab reaches them from a dialog. They handle Escape themselves.
 */
const ABOVE_LAYERS = "[data-above-layers]";

function isAboveLayers(target: EventTarget | null): boolean {
  return target instanceof Element && target.closest(ABOVE_LAYERS) !== null;
}

function isInside(layer: Layer, event: Event): boolean {
  return event.target instanceof Node && layer.panel.contains(event.target);
}
