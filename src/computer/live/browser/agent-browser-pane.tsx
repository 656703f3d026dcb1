import { lastSegment } from "@shared/values/last-segment";
import { Check } from "lucide-react";
import { useEffect, useState } from "react";
import type { WorkspaceOwner } from "@/lib/workspace/workspace-file";
import { classNames } from "@/ui/class-names";
import { HtmlPreviewFrame } from "@/ui/html-preview-frame";
import type { BrowserCommand } from "../activity/browser-commands";
import { portalWording, withoutScheme } from "../activity/wording";
import { PointerArrow, Ripple } from "../parts/artwork";
import { PageSkeleton, ScrollArea } from "../parts/placeholders";
import { TypedText } from "../parts/typed-text";
import { useFileRead } from "../parts/use-file-read";
import { type FitListener, useImageFit } from "../parts/use-image-fit";
import { bottomEdgeColor } from "./bottom-edge-color";
import { cursorSpotOf } from "./cursor-spot";
import { LoadBar } from "./page-frames";

const ACTION_MS = 1400;
/** The height of the tool bar and the command strip, in virtual pixels. */
const HEIGHT_AROUND_SCREENSHOT = 108;

interface AgentBrowserPaneProps {
  readonly owner: WorkspaceOwner;
  readonly actions: readonly BrowserCommand[];
  readonly running: boolean;
  /** Whether the step has ended without an error. */
  readonly succeeded: boolean;
  /** The path of the screenshot. If missing, `html` is shown. */
  readonly shot?: string;
  readonly html?: string;
  readonly onLink?: (reference: string, isClicked: boolean) => void;
  readonly onFit: FitListener;
}

/** Replays the `agent-browser` commands of one step. Key it by the step. */
export function AgentBrowserPane(props: AgentBrowserPaneProps) {
  const { owner, actions, running, succeeded, shot, html, onLink, onFit } = props;
  const [index, setIndex] = useState(0);
  const hasNext = running && index < actions.length - 1;
  useEffect(() => {
    if (!hasNext) return undefined;
    const timer = setTimeout(() => setIndex(index + 1), ACTION_MS);
    return () => clearTimeout(timer);
  }, [hasNext, index]);
  // Read the screenshot again when the step ends, because the step may have replaced the file.
  const { url, mime } = useFileRead(owner, shot, { reloadKey: String(running) });
  const current = running ? actions[index] : undefined;
  // The command strip marks commands before the current one as done. If the step failed or still waits for approval, it
  // is unknown which commands have run, so mark none.
  const distanceAtRest = succeeded ? -1 : 1;

  return (
    <div className="flex size-full flex-col">
      <div className="relative min-h-0 flex-1 overflow-clip">
        {url && mime?.startsWith("image/") ? (
          <Screenshot url={url} onFit={onFit} />
        ) : html === undefined ? (
          <PageSkeleton isStill={!running} />
        ) : (
          <HtmlPreviewFrame html={html} title="The page the bot opened" onLink={onLink} />
        )}
        {current && <ActionMark key={index} action={current} />}
      </div>
      <div data-skin="graphite" className="h-14 flex-none bg-(--portal-window) text-ink">
        <ScrollArea className="flex items-center gap-2 whitespace-nowrap px-4 [scrollbar-width:none]">
          <span className="mr-1 font-mono text-ink-secondary">agent-browser</span>
          {actions.map((action, position) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: commands can repeat and never move
            <ActionPill key={position} action={action} distance={running ? position - index : distanceAtRest} />
          ))}
        </ScrollArea>
      </div>
    </div>
  );
}

function Screenshot({ url, onFit }: { readonly url: string; readonly onFit: FitListener }) {
  const [backdrop, setBackdrop] = useState<string>();
  const fitWindow = useImageFit(onFit, HEIGHT_AROUND_SCREENSHOT);
  return (
    <div className="size-full bg-(--portal-window)" style={{ backgroundColor: backdrop }}>
      <img src={url} alt="" className="absolute inset-0 size-full scale-110 object-cover opacity-70 blur-xl" />
      <ScrollArea>
        <img
          src={url}
          alt="What the bot's browser shows"
          className="w-full"
          onLoad={(event) => {
            fitWindow(event);
            setBackdrop(bottomEdgeColor(event.currentTarget));
          }}
        />
      </ScrollArea>
    </div>
  );
}

function ActionMark({ action: { verb, target, text } }: { readonly action: BrowserCommand }) {
  if (verb === "scroll") return <LoadBar />;
  if (verb === "screenshot") return <div className="portal-flash pointer-events-none absolute inset-0 bg-white" />;
  if (verb === "read") {
    return (
      <div className="portal-scan pointer-events-none absolute inset-x-0 top-0 h-1/5 bg-linear-to-b to-(--portal-pointer)/30" />
    );
  }
  if (verb !== "click" && verb !== "hover" && verb !== "type") return null;
  const { x, y } = cursorSpotOf(target);
  return (
    <div
      data-pointer
      className="pointer-events-none absolute text-(--portal-pointer)"
      style={{ left: `${x}%`, top: `${y}%` }}
    >
      <span
        className={classNames(
          "portal-pop absolute -top-5 -left-16 h-10 w-32 rounded-lg ring-2",
          verb === "hover" ? "bg-current/10" : "bg-current/15",
        )}
      />
      {verb === "click" && <Ripple />}
      <PointerArrow />
      {verb === "type" && text && (
        <TypedText
          text={portalWording(text)}
          className="absolute top-8 -left-16 max-w-90 truncate rounded-sm bg-ink px-2.5 py-1 text-white"
        />
      )}
    </div>
  );
}

/** `distance` is the command's position relative to the current one: negative for completed commands. */
function ActionPill({ action, distance }: { readonly action: BrowserCommand; readonly distance: number }) {
  const { label, target, text, url = "", path = "" } = action;
  const detail = target || text || withoutScheme(url) || lastSegment(path);
  const look = distance < 0 ? "bg-raised" : "text-ink-secondary inset-ring inset-ring-hairline";
  return (
    <span
      aria-current={distance === 0 || undefined}
      className={classNames(
        "flex flex-none items-center gap-1.5 rounded-full px-3 py-1",
        distance === 0 ? "bg-(--portal-pointer) text-black" : look,
      )}
    >
      {distance < 0 && <Check className="size-3 text-success" />}
      <b className="font-semibold">{label}</b>
      {detail && <span className="max-w-48 truncate">{portalWording(detail)}</span>}
    </span>
  );
}
