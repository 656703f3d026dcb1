import { type CSSProperties, useEffect, useEffectEvent, useRef, useState } from "react";
import { safeDownloadName } from "@/lib/files/download-name";
import { saveFile } from "@/lib/files/save-file";
import { openLink } from "@/lib/links/open-link";
import { type AppAction, sendToBot, sendToGroup, useDispatch } from "@/store";
import { Skeleton } from "@/ui";
import { classNames } from "@/ui/class-names";
import { SandboxedHtml } from "@/ui/sandboxed-html";
import { isFocusedByUser, recordPointerInFrame, watchFrameFocus } from "./frame-focus";
import { clampFrameHeight, type HtmlShowPage } from "./html-show-page";
import { prepareHtmlShowPage } from "./prepare-page";
import { type HtmlShowFrameMessage, imagesMessage, parseHtmlShowMessage, themeMessage } from "./show-messages";
import { useHtmlShowImages } from "./use-html-show-images";
import { useThemeVariables } from "./use-theme-variables";

/** The thread that receives a page's prompts, and the bot whose workspace has its images. */
export type HtmlShowContext =
  | { readonly kind: "bot"; readonly botId: string; readonly threadId: string }
  | {
      readonly kind: "group";
      readonly groupId: string;
      readonly threadId: string;
      readonly member?: { readonly botId: string; readonly threadId: string };
    };

/**
 * No same-origin access (to storage or the app's DOM), no popups, and no downloads: a page could save any number of
 * files whenever its thread opens.
 */
const HTML_SHOW_SANDBOX = "allow-scripts allow-forms";
const HTML_SHOW_DEFAULT_HEIGHT = 360;
const BETWEEN_REQUESTS_MS = 1500;

export interface HtmlShowFrameProps {
  readonly page: HtmlShowPage;
  readonly context: HtmlShowContext;
  readonly className?: string;
}

/**
 * Shows a bot's interactive HTML page in a sandbox. Once per user gesture, the page can ask the app to send a prompt,
 * open a link or save a file.
 */
export function HtmlShowFrame({ page, context, className }: HtmlShowFrameProps) {
  const owner = context.kind === "bot" ? context : context.member;
  const { page: html, images } = useHtmlShowImages(page.html, owner?.botId, owner?.threadId);
  const theme = useThemeVariables();
  const dispatch = useDispatch();
  const [token] = useState(newFrameToken);
  const [reportedHeight, setReportedHeight] = useState<number>();
  const frame = useRef<HTMLIFrameElement>(null);
  const lastRequestAt = useRef(Number.NEGATIVE_INFINITY);

  // Build the text once per page. Later theme changes and images are posted to it, so that it does not reload.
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

  const handleMessage = useEffectEvent((message: HtmlShowFrameMessage) => {
    if (message.type === "size") {
      setReportedHeight(clampFrameHeight(message.height));
      return;
    }
    if (message.type === "pointer") {
      recordPointerInFrame();
      return;
    }
    const isPressed = isFocusedByUser(frame.current) && navigator.userActivation?.isActive !== false;
    if (!isPressed || performance.now() - lastRequestAt.current < BETWEEN_REQUESTS_MS) return;
    lastRequestAt.current = performance.now();
    if (message.type === "open-link") openLink(message.url);
    else if (message.type === "download") saveFile(message.file, safeDownloadName(message.name));
    else sendPrompt(dispatch, context, message.text);
  });
  useEffect(() => {
    const listen = ({ source, data }: MessageEvent) => {
      const isOwn = source !== null && source === frame.current?.contentWindow;
      const message = isOwn ? parseHtmlShowMessage(data, token) : undefined;
      if (message) handleMessage(message);
    };
    window.addEventListener("message", listen);
    return () => window.removeEventListener("message", listen);
  }, [token]);

  const isReady = html !== undefined && shown !== undefined;
  useEffect(watchFrameFocus, []);

  const size = frameSize(page, reportedHeight);
  const background = theme.variables["--background"];
  return (
    // The padding is on this wrapper: the page has no margin, and the iframe is exactly as tall as its content.
    <div className={classNames("w-full max-w-240 rounded-lg border p-3", className)} style={{ background }}>
      {!isReady ? (
        <Skeleton className="w-full rounded-xs" style={size} />
      ) : (
        <SandboxedHtml
          ref={frame}
          data-testid="html-show"
          title={page.title}
          html={shown.text}
          itemsKey={`${context.threadId} ${page.html}`}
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

/** Sends what the user wrote or chose in the page. */
function sendPrompt(dispatch: (action: AppAction) => void, context: HtmlShowContext, text: string): void {
  const message = { threadId: context.threadId, text, requestText: text };
  if (context.kind === "bot") sendToBot(dispatch, context.botId, message);
  else sendToGroup(dispatch, context.groupId, message);
}

/** The height that the page reported, or until then the size given in the tool call. */
function frameSize({ height, aspectRatio = "" }: HtmlShowPage, reportedHeight: number | undefined): CSSProperties {
  const [, across, down] = /^\s*(\d+(?:\.\d+)?)\s*[:/]\s*(\d+(?:\.\d+)?)\s*$/.exec(aspectRatio) ?? [];
  if (!reportedHeight && !height && across && down) return { aspectRatio: `${across} / ${down}` };
  return { height: reportedHeight ?? height ?? HTML_SHOW_DEFAULT_HEIGHT };
}
