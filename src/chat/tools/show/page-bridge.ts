/** What the bridge is started with. */
export interface BridgeSettings {
  readonly channel: string;
  readonly token: string;
  /** The style element that holds the theme, and what follows the theme there. */
  readonly styleId: string;
  readonly baseCss: string;
}

type ThemeCss = typeof import("./show-theme").themeCss;
type ReplaceImageRefs = typeof import("./image-refs").replaceImageRefs;

/**
 * Runs inside a page that a bot shows, before anything of the page's own. It tells the app how high the page is, opens
 * links outside, and gives the page `orvane.send` and `orvane.openLink`. Its text is what is sent there, so it uses
 * nothing from outside itself but what it is handed.
 *
 * The page is not trusted. It cannot read the token, since the script leaves the document before the page begins, and
 * each press of the person lets it ask for one thing at most.
 */
export function startPageBridge(
  { channel, token, styleId, baseCss }: BridgeSettings,
  themeCss: ThemeCss,
  replaceImageRefs: ReplaceImageRefs,
): void {
  const app = window.parent;
  const appOrigin = new URL(document.baseURI).origin;
  const root = document.documentElement;
  const themeStyle = document.getElementById(styleId);

  // The page can put an event of its own making in the place of `window.event`.
  const currentEvent = Object.getOwnPropertyDescriptor(window, "event")?.get?.bind(window);
  let hasUnusedPress = false;
  for (const type of ["pointerdown", "mousedown", "keydown"]) window.addEventListener(type, notePress, true);
  window.addEventListener("pointerdown", ({ isTrusted }) => isTrusted && post("pointer", {}), true);
  document.addEventListener("click", openLinkOutside, true);
  window.addEventListener("message", takeMessage);
  const orvane = Object.freeze({
    send(text: unknown) {
      const words = String(text ?? "").trim();
      if (words && takePress()) post("prompt", { text: words });
    },
    openLink(address: unknown) {
      if (takePress()) post("open-link", { url: String(address) });
    },
  });
  Object.defineProperty(window, "orvane", { value: orvane });

  for (const owner of [window, HTMLElement.prototype, SVGElement.prototype]) focusOnlyWithin(owner);

  let lastHeight = 0;
  let lastViewport = window.innerHeight;
  const sizes = new ResizeObserver(tellHeight);
  sizes.observe(root);
  document.addEventListener("DOMContentLoaded", () => sizes.observe(document.body));
  window.addEventListener("load", tellHeight);
  document.currentScript?.remove();

  function post(type: string, { height, url, text }: { height?: number; url?: string; text?: string }): void {
    app.postMessage({ channel, token, type, height, url, text }, "*");
  }

  function notePress(event: Event): void {
    const isRepeated = event instanceof KeyboardEvent && event.repeat;
    if (event.isTrusted && !isRepeated) hasUnusedPress = true;
  }

  /** Whether the page answers a press right now, and this is the first thing that it asks for. */
  function takePress(): boolean {
    const event: Event | undefined = currentEvent?.();
    const isPress = /^(?:click|submit|keydown|keyup|pointerup|mouseup|touchend)$/.test(event?.type ?? "");
    if (!hasUnusedPress || !event?.isTrusted || !isPress) return false;
    hasUnusedPress = false;
    return true;
  }

  /** The page may move the focus that it has, but not take it from where the person is writing. */
  function focusOnlyWithin(owner: { focus(options?: FocusOptions): void }): void {
    const { focus } = owner;
    owner.focus = function (options) {
      if (document.hasFocus()) focus.call(this, options);
    };
  }

  function openLinkOutside(event: MouseEvent): void {
    const link = event.composedPath().find((target) => target instanceof Element && target.matches("a[href]"));
    const href = link instanceof Element ? link.getAttribute("href") : null;
    if (!event.isTrusted || href === null || !URL.canParse(href, document.baseURI)) return;
    const address = new URL(href, document.baseURI);
    if (!/^https?:$/.test(address.protocol)) return;
    event.preventDefault();
    if (address.origin !== appOrigin) orvane.openLink(address.href);
    // The page has no address of its own: what it links within itself would lead to the app.
    else document.getElementById(decodeURIComponent(address.hash.slice(1)))?.scrollIntoView();
  }

  function takeMessage({ source, data }: MessageEvent): void {
    if (source !== app || data?.channel !== channel) return;
    if (data.type === "theme" && data.variables && themeStyle) themeStyle.textContent = themeCss(data) + baseCss;
    if (data.type === "images" && data.images) showImages(data.images);
  }

  function showImages(images: Readonly<Record<string, string>>): void {
    const dataOf = (path: string) => (Object.hasOwn(images, path) ? images[path] : undefined);
    for (const element of document.querySelectorAll("*")) {
      if (element instanceof HTMLStyleElement && element !== themeStyle) {
        const css = replaceImageRefs(element.textContent, dataOf);
        if (css !== element.textContent) element.textContent = css;
      }
      for (const { name, value } of element.attributes) {
        const shown = name === "style" ? replaceImageRefs(value, dataOf) : (dataOf(value) ?? value);
        if (shown !== value) element.setAttribute(name, shown);
      }
    }
  }

  function tellHeight(): void {
    const { scrollHeight, clientHeight } = root;
    const height = Math.ceil(scrollHeight > clientHeight ? scrollHeight : root.getBoundingClientRect().height);
    const viewport = window.innerHeight;
    // A page that is always a little higher than its frame would have the frame grow for ever.
    const followsFrame = viewport > lastViewport && height - lastHeight === viewport - lastViewport;
    lastViewport = viewport;
    if (height === 0 || height === lastHeight) return;
    lastHeight = height;
    if (!followsFrame) post("size", { height });
  }
}
