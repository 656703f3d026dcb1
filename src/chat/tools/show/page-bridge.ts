export interface BridgeSettings {
  readonly channel: string;
  readonly token: string;
  /** The id of the <style> element with the theme's CSS, which is followed by `baseCss`. */
  readonly styleId: string;
  readonly baseCss: string;
}

type ThemeCss = typeof import("./show-theme").themeCss;
type ReplaceImageRefs = typeof import("./image-refs").replaceImageRefs;

/**
 * Runs inside a bot's framed page, before any of the page's own code. It reports the page's height, opens links through
 * the app, and provides `orvane.send` and `orvane.openLink`. This function is serialised into the page, so it must not
 * reference anything but its arguments.
 *
 * The page is untrusted. It cannot read the token, because this script removes itself before the page runs, and each
 * user gesture allows it at most one request.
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

  // Capture the native getter, because the page can overwrite `window.event` with a fake event.
  const currentEvent = Object.getOwnPropertyDescriptor(window, "event")?.get?.bind(window);
  let hasUnusedPress = false;
  for (const type of ["pointerdown", "mousedown", "keydown"]) window.addEventListener(type, recordPress, true);
  window.addEventListener("pointerdown", ({ isTrusted }) => isTrusted && postToApp("pointer", {}), true);
  document.addEventListener("click", openLinkOutside, true);
  document.addEventListener("click", saveClickedFile, true);
  catchClicksOutsideDocument(HTMLAnchorElement.prototype);
  window.addEventListener("message", handleMessage);
  const orvane = Object.freeze({
    send(text: unknown) {
      const words = String(text ?? "").trim();
      if (words && consumePress()) postToApp("prompt", { text: words });
    },
    openLink(address: unknown) {
      if (consumePress()) postToApp("open-link", { url: String(address) });
    },
  });
  Object.defineProperty(window, "orvane", { value: orvane });

  for (const owner of [window, HTMLElement.prototype, SVGElement.prototype]) preventFocusStealing(owner);

  let lastHeight = 0;
  let lastViewport = window.innerHeight;
  const sizes = new ResizeObserver(reportHeight);
  sizes.observe(root);
  document.addEventListener("DOMContentLoaded", () => sizes.observe(document.body));
  window.addEventListener("load", reportHeight);
  document.currentScript?.remove();

  function postToApp(
    type: string,
    details: { height?: number; url?: string; text?: string; name?: string; file?: Blob },
  ): void {
    app.postMessage({ ...details, channel, token, type }, "*");
  }

  function recordPress(event: Event): void {
    const isRepeated = event instanceof KeyboardEvent && event.repeat;
    if (event.isTrusted && !isRepeated) hasUnusedPress = true;
  }

  /** Consumes the user gesture. Returns true only while a trusted input event is handled, and once per gesture. */
  function consumePress(): boolean {
    const event: Event | undefined = currentEvent?.();
    const isPress = /^(?:click|submit|keydown|keyup|pointerup|mouseup|touchend)$/.test(event?.type ?? "");
    if (!hasUnusedPress || !event?.isTrusted || !isPress) return false;
    hasUnusedPress = false;
    return true;
  }

  /** Patches `focus()` so that the page can move focus within itself but cannot steal it from the app. */
  function preventFocusStealing(owner: { focus(options?: FocusOptions): void }): void {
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
    // The frame's base URL is the app's, so a link within the page could navigate to the app. Scroll instead.
    else document.getElementById(decodeURIComponent(address.hash.slice(1)))?.scrollIntoView();
  }

  function saveClickedFile(event: MouseEvent): void {
    const link = event.composedPath().find((target) => target instanceof HTMLAnchorElement);
    if (link instanceof HTMLAnchorElement && saveFile(link)) event.preventDefault();
  }

  /** Lets the app save a file that the page has made. The sandbox blocks downloads, which need no user gesture. */
  function saveFile(link: HTMLAnchorElement): boolean {
    const { href, download: name } = link;
    if (!link.hasAttribute("download") || !/^(?:blob|data):/.test(href)) return false;
    const send = async () => postToApp("download", { name, file: await (await fetch(href)).blob() });
    send().catch((error) => console.warn(error));
    return true;
  }

  /**
   * Scripts often save a file by clicking a link that is not in the document, whose listeners do not get such clicks.
   */
  function catchClicksOutsideDocument(links: HTMLAnchorElement): void {
    const { click, dispatchEvent } = links;
    links.click = function () {
      if (this.isConnected || !saveFile(this)) click.call(this);
    };
    links.dispatchEvent = function (event) {
      return (event.type === "click" && !this.isConnected && saveFile(this)) || dispatchEvent.call(this, event);
    };
  }

  function handleMessage({ source, data }: MessageEvent): void {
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

  function reportHeight(): void {
    const { scrollHeight, clientHeight } = root;
    const height = Math.ceil(scrollHeight > clientHeight ? scrollHeight : root.getBoundingClientRect().height);
    const viewport = window.innerHeight;
    // A page sized relative to its viewport (100vh plus a margin) would make the frame grow forever.
    const followsFrame = viewport > lastViewport && height - lastHeight === viewport - lastViewport;
    lastViewport = viewport;
    if (height === 0 || height === lastHeight) return;
    lastHeight = height;
    if (!followsFrame) postToApp("size", { height });
  }
}
