import { type ComponentProps, type RefObject, useEffectEvent, useLayoutEffect, useRef, useState } from "react";
import { isWebAddress } from "@/lib/links/in-app-browser";
import { openLink } from "@/lib/links/open-link";
import { readPageItems, storePageItems } from "@/lib/workspace/page-items";
import type { PageServices } from "@/lib/workspace/use-page-links";
import { BOT_PAGE_POLICY, guardFocus } from "./focus-guard";

interface SandboxedHtmlProps extends PageServices, Omit<ComponentProps<"iframe">, "ref" | "src" | "srcDoc"> {
  readonly html: string;
  /** The frame's `sandbox` attribute. It must not contain "allow-same-origin". */
  readonly sandbox: string;
  readonly title: string;
  readonly ref?: RefObject<HTMLIFrameElement | null>;
}

/** The shortest time between two loads of one frame. */
const MIN_RELOAD_MS = 1000;

/**
 * Shows HTML that is not the app's own. A `srcdoc` document would inherit the app's content security policy, which
 * allows no inline scripts, so the HTML is sent to a document of its own (`public/html-frame.html`).
 */
export function SandboxedHtml(props: SandboxedHtmlProps) {
  const { html, ref, title, itemsKey, query = "", onLink, loadImage, ...attributes } = props;
  const ownRef = useRef<HTMLIFrameElement>(null);
  const frame = ref ?? ownRef;
  /**
   * Identifies one load of the frame, which gets the HTML only once. The HTML may contain secrets that its own scripts
   * must not read, so they must not be able to request it again.
   */
  const load = useRef<string>(undefined);
  const loadedAt = useRef(0);
  const loadedQuery = useRef("");
  /** Known to the script of `html-frame.html`, but not to those of the page. */
  const [token] = useState(() => crypto.randomUUID());
  const nextReload = useRef<ReturnType<typeof setTimeout>>(undefined);
  const reload = () => {
    clearTimeout(nextReload.current);
    loadedAt.current = performance.now();
    load.current = crypto.randomUUID();
    loadedQuery.current = query;
    if (!frame.current) return;
    const address = `/html-frame.html?${load.current}`;
    // Do not set `src` again, because that adds an entry to the browser's history. Going back would then only reload
    // the frame, and the user could not leave a chat on the phone.
    if (frame.current.src) frame.current.contentWindow?.location.replace(address);
    else frame.current.src = address;
  };
  /** Limits how often the frame reloads. A page that always leaves or reloads itself at once would freeze the app. */
  const reloadAfterPause = (pausedSince = loadedAt.current) => {
    clearTimeout(nextReload.current);
    nextReload.current = setTimeout(reload, pausedSince + MIN_RELOAD_MS - performance.now());
  };
  const handleFrameMessage = useEffectEvent(({ source, data, ports }: MessageEvent) => {
    if (!source || source !== frame.current?.contentWindow) return;
    if (typeof data?.htmlFrameLink === "string") followLink(data.htmlFrameLink, data.token === token);
    if (itemsKey !== undefined && data?.htmlFrameItems) void storePageItems(itemsKey, data.htmlFrameItems, data);
    if (typeof data?.htmlFrameImage === "string") void sendImage(data.htmlFrameImage, ports[0]);
    if (typeof data?.htmlFrame !== "string") return;
    if (data.htmlFrame !== load.current) {
      // The framed document has reloaded itself, or gone to another page, which `onLink` may need time to show. Do not
      // load a page again that leaves as soon as it opens: it would leave again each time, and flicker.
      if (data.htmlFrame !== "") reloadAfterPause();
      else if (onLink || performance.now() - loadedAt.current >= MIN_RELOAD_MS) reloadAfterPause(performance.now());
      return;
    }
    load.current = undefined;
    void sendPage(frame.current.contentWindow);
  });
  function followLink(reference: string, isClicked: boolean) {
    // A script can go to another page when the user presses a button. The frame then has the focus. The focus does not
    // prove a click, so it is not enough for documents such as PDFs, which open outside the frame.
    const isPressed = document.activeElement === frame.current && /^[^?#]*\.html?(?=$|[?#])/i.test(reference);
    if (!isWebAddress(reference)) onLink?.(reference, isClicked || isPressed);
    else if (isClicked) (onLink ?? openLink)(reference, isClicked);
  }
  async function sendImage(reference: string, port: MessagePort | undefined) {
    port?.postMessage(await loadImage?.(reference));
  }
  async function sendPage(target: Window) {
    const askedAt = loadedAt.current;
    const items = itemsKey === undefined ? undefined : await readPageItems(itemsKey);
    // The frame may have been loaded again meanwhile, for another page.
    if (loadedAt.current !== askedAt) return;
    target.postMessage({ token, html, items, query }, "*");
  }
  useLayoutEffect(() => {
    window.addEventListener("message", handleFrameMessage);
    return () => window.removeEventListener("message", handleFrameMessage);
  }, []);
  useLayoutEffect(() => (frame.current ? guardFocus(frame.current) : undefined), [frame]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another page needs another load
  useLayoutEffect(reload, [html]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another query needs another load
  useLayoutEffect(() => {
    if (query !== loadedQuery.current) reloadAfterPause();
  }, [query]);
  return <iframe ref={frame} title={title} allow={BOT_PAGE_POLICY} {...attributes} />;
}
