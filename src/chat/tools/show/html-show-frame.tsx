import { type CSSProperties, useEffect, useEffectEvent, useRef, useState } from "react";
import { openLink } from "@/lib/links/open-link";
import { type AppAction, useDispatch } from "@/store";
import { Skeleton } from "@/ui";
import { classNames } from "@/ui/class-names";
import { isEntered, notePointerInFrame, watchFrameFocus } from "./frame-focus";
import { clampFrameHeight, type HtmlShowPage } from "./html-show-page";
import { prepareHtmlShowPage } from "./prepare-page";
import { type HtmlShowFrameMessage, imagesMessage, parseHtmlShowMessage, themeMessage } from "./show-messages";
import { useHtmlShowImages } from "./use-html-show-images";
import { useThemeVariables } from "./use-theme-variables";

/** Where a shown page belongs: its messages go to this thread, its pictures come from the bot that showed it. */
export type HtmlShowContext =
  | { readonly kind: "bot"; readonly botId: string; readonly threadId: string }
  | {
      readonly kind: "group";
      readonly groupId: string;
      readonly threadId: string;
      readonly member?: { readonly botId: string; readonly threadId: string };
    };

/** No storage, no new windows, and no way into the app's own page. */
const HTML_SHOW_SANDBOX = "allow-scripts allow-forms allow-downloads";
const HTML_SHOW_DEFAULT_HEIGHT = 360;
const BETWEEN_REQUESTS_MS = 1500;

export interface HtmlShowFrameProps {
  readonly page: HtmlShowPage;
  readonly context: HtmlShowContext;
  readonly className?: string;
}

/** A live page of a bot, shut in: whatever it wants beyond itself it asks of the app, once for each press in it. */
export function HtmlShowFrame({ page, context, className }: HtmlShowFrameProps) {
  const owner = context.kind === "bot" ? context : context.member;
  const { page: html, images } = useHtmlShowImages(page.html, owner?.botId, owner?.threadId);
  const theme = useThemeVariables();
  const dispatch = useDispatch();
  const [token] = useState(newFrameToken);
  const [reportedHeight, setReportedHeight] = useState<number>();
  const frame = useRef<HTMLIFrameElement>(null);
  const lastRequestAt = useRef(Number.NEGATIVE_INFINITY);

  // Prepared once: a later look and later pictures reach the page by message, without loading it again.
  const [shown, setShown] = useState<{ readonly html: string; readonly text: string }>();
  if (html !== undefined && shown?.html !== html) {
    setShown({ html, text: prepareHtmlShowPage(html, theme, token) });
  }

  const [loads, setLoads] = useState(0);
  const sentImages = useRef({ loads, paths: new Set<string>() });
  useEffect(() => {
    if (loads > 0) frame.current?.contentWindow?.postMessage(themeMessage(theme), "*");
  }, [theme, loads]);
  useEffect(() => {
    if (loads !== sentImages.current.loads) sentImages.current = { loads, paths: new Set() };
    const { paths } = sentImages.current;
    const fresh = [...images].filter(([path]) => !paths.has(path));
    if (loads === 0 || fresh.length === 0) return;
    for (const [path] of fresh) paths.add(path);
    frame.current?.contentWindow?.postMessage(imagesMessage(fresh), "*");
  }, [images, loads]);

  const answer = useEffectEvent((message: HtmlShowFrameMessage) => {
    if (message.type === "size") {
      setReportedHeight(clampFrameHeight(message.height));
      return;
    }
    if (message.type === "pointer") {
      notePointerInFrame();
      return;
    }
    const isPressed = isEntered(frame.current) && navigator.userActivation?.isActive !== false;
    if (!isPressed || performance.now() - lastRequestAt.current < BETWEEN_REQUESTS_MS) return;
    lastRequestAt.current = performance.now();
    if (message.type === "open-link") openLink(message.url);
    else dispatch(promptAction(context, message.text));
  });
  useEffect(() => {
    const listen = ({ source, data }: MessageEvent) => {
      const isOwn = source !== null && source === frame.current?.contentWindow;
      const message = isOwn ? parseHtmlShowMessage(data, token) : undefined;
      if (message) answer(message);
    };
    window.addEventListener("message", listen);
    return () => window.removeEventListener("message", listen);
  }, [token]);

  const isDrawn = html !== undefined && shown !== undefined;
  useEffect(() => (isDrawn && frame.current ? watchFrameFocus(frame.current) : undefined), [isDrawn]);

  const size = frameSize(page, reportedHeight);
  const background = theme.variables["--background"];
  return (
    // A page has no margin of its own, and the frame itself is exactly as high as the page asks.
    <div className={classNames("w-full max-w-240 rounded-lg border p-3", className)} style={{ background }}>
      {!isDrawn ? (
        <Skeleton className="w-full rounded-xs" style={size} />
      ) : (
        <iframe
          ref={frame}
          data-testid="html-show"
          title={page.title}
          srcDoc={shown.text}
          sandbox={HTML_SHOW_SANDBOX}
          onLoad={() => setLoads((count) => count + 1)}
          className="w-full rounded-xs transition-[height] duration-150"
          style={size}
        />
      )}
    </div>
  );
}

function newFrameToken(): string {
  return Array.from(crypto.getRandomValues(new Uint8Array(16)), (byte) => byte.toString(16).padStart(2, "0")).join("");
}

function promptAction(context: HtmlShowContext, text: string): AppAction {
  const message = { threadId: context.threadId, text, sendId: crypto.randomUUID() };
  return context.kind === "bot"
    ? { type: "send", botId: context.botId, ...message }
    : { type: "sendGroup", groupId: context.groupId, ...message };
}

/** As the page says; before it has said anything, as its bot said. */
function frameSize({ height, aspectRatio = "" }: HtmlShowPage, reportedHeight: number | undefined): CSSProperties {
  const [, across, down] = /^\s*(\d+(?:\.\d+)?)\s*[:/]\s*(\d+(?:\.\d+)?)\s*$/.exec(aspectRatio) ?? [];
  if (!reportedHeight && !height && across && down) return { aspectRatio: `${across} / ${down}` };
  return { height: reportedHeight ?? height ?? HTML_SHOW_DEFAULT_HEIGHT };
}
