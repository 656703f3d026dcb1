import { Check, ChevronLeft, ChevronRight, Compass, Copy, PanelLeft, RotateCw } from "lucide-react";
import { useState } from "react";
import { htmlPathFromUrl, resolveWorkspaceHtml } from "@/lib/workspace/served-html";
import { queryOf, usePageLinks } from "@/lib/workspace/use-page-links";
import { useWorkspaceHtmlPage } from "@/lib/workspace/use-workspace-html-page";
import type { WorkspaceOwner } from "@/lib/workspace/workspace-file";
import { Skeleton, useCopy } from "@/ui";
import { HtmlPreviewFrame } from "@/ui/html-preview-frame";
import { portalWording } from "../activity/wording";
import { Centered } from "../parts/placeholders";
import { PortalToolbarButton, ToolbarSwitch } from "../parts/toolbar-controls";
import type { FitListener } from "../parts/use-image-fit";
import { WindowFrame, type WindowPlacement } from "../windows/window-frame";
import { AddressField } from "./address-field";
import { AgentBrowserPane } from "./agent-browser-pane";
import { addressOf, type BrowserSources, type BrowserView, browserViewOf } from "./browser-view";
import { HtmlFilePage, LivePageFrame, LoadBar } from "./page-frames";
import { OutputPage, PageReaderView, SearchResultsPage } from "./text-pages";
import { useNavigation } from "./use-navigation";

const COPIED_MS = 1400;

const PAGE_SOURCES = [
  { value: "file", title: "The file itself: works with the server stopped" },
  { value: "server", title: "The running server: for pages that need it" },
] as const;

interface PortalBrowserProps extends BrowserSources {
  readonly frame: WindowPlacement;
  readonly owner: WorkspaceOwner;
  /** Whether the bot is currently at a step that this window shows. */
  readonly live: boolean;
  /** A reload key that changes whenever the bot changes a file. */
  readonly changes: string;
  /** The paths of the files that the thread has produced. */
  readonly known: readonly string[];
  /** How often the user has handed the desktop back to the bot. Each time, the user's page closes to show the bot's. */
  readonly handBacks: number;
  /** Closes the file that the user opened. */
  readonly onBack?: () => void;
  readonly onOpen: (path: string) => void;
  readonly onFiles: () => void;
  readonly onFit: FitListener;
}

/** The browser window: replays the bot's web activity, or shows a page that the bot made. */
export function PortalBrowser(props: PortalBrowserProps) {
  const { frame, owner, tool, htmlFile, live, changes, known, handBacks, onBack, onOpen, onFiles, onFit } = props;
  const navigation = useNavigation(owner, `${handBacks} ${(onBack && htmlFile?.path) ?? ""}`);
  const [reloads, setReloads] = useState(0);
  const [source, setSource] = useState<"file" | "server">("file");
  const { isCopied, copy } = useCopy(COPIED_MS);

  const start = browserViewOf(props, navigation.page);
  const servedFile = servedFileOf(start, known);
  const startPath =
    start.kind === "file" ? start.file.path : start.kind === "replay" || source === "file" ? servedFile : "";
  const reloadKey = `${reloads} ${navigation.count}`;
  const linksKey = `${reloadKey} ${changes}`;
  const { path: readPath, services } = usePageLinks(owner, startPath ?? "", onOpen, linksKey);
  const view: BrowserView =
    start.kind === "file" && readPath !== startPath
      ? { kind: "file", file: { ...start.file, path: readPath, content: undefined } }
      : start;
  const address = addressOf(view);
  const host = portalWording(address.host);
  const query = view.kind === "served" && readPath === startPath ? queryOf(view.page.label) : services.query;
  const frameProps = { title: host, ...services, query };
  const isLoading = view.kind !== "served" && tool !== undefined && tool.ok === undefined;
  const loaded = useWorkspaceHtmlPage(owner.botId, owner.threadId, readPath, {
    reloadKey: `${reloadKey} ${changes} ${view.kind === "file" && view.file.stepId}`,
    mayWake: onBack !== undefined,
  });

  function renderContent() {
    switch (view.kind) {
      case "replay": {
        const { stepId, actions, shot } = view.replay;
        const running = live && isLoading;
        const succeeded = tool?.ok === true;
        return (
          <AgentBrowserPane
            key={stepId}
            {...{ owner, actions, running, succeeded, shot, onFit }}
            html={loaded.html}
            onLink={services.onLink}
          />
        );
      }
      case "file":
        return <HtmlFilePage file={view.file} loaded={loaded} {...frameProps} />;
      case "served":
        if (loaded.failed) return <LivePageFrame url={view.page.url} reloadKey={changes} />;
        if (loaded.html === undefined) return <Skeleton className="size-full" />;
        return <HtmlPreviewFrame html={loaded.html} {...frameProps} />;
      case "search":
        return <SearchResultsPage search={view.search} isLoading={isLoading} />;
      case "visit":
        return <PageReaderView visit={view.visit} tool={view.tool} host={host} isLoading={isLoading} />;
      case "output":
        return <OutputPage tool={view.tool} host={host} />;
      case "empty":
        return (
          <Centered>
            <Compass className="size-16 stroke-1 text-ink-tertiary" />
            Favorites
          </Centered>
        );
    }
  }

  const bar = (
    <>
      <PortalToolbarButton label="Show files" icon={<PanelLeft />} onClick={onFiles} />
      <PortalToolbarButton label="Back" icon={<ChevronLeft />} onClick={navigation.page ? navigation.back : onBack} />
      <PortalToolbarButton label="Forward" icon={<ChevronRight />} />
      <AddressField
        navigation={navigation}
        text={portalWording(address.shown)}
        editedText={view.kind === "served" ? view.page.label : ""}
        isSearch={view.kind === "search"}
        isTyping={live && isLoading}
      />
      {view.kind === "served" && servedFile && (
        <ToolbarSwitch label="Show the page from" options={PAGE_SOURCES} chosen={source} onChoose={setSource} />
      )}
      <PortalToolbarButton
        label="Reload"
        icon={<RotateCw className={navigation.isBusy ? "animate-spin" : undefined} />}
        onClick={() => setReloads(reloads + 1)}
      />
      <PortalToolbarButton
        label={isCopied ? "Copied" : "Copy address"}
        icon={isCopied ? <Check /> : <Copy />}
        onClick={address.copied ? () => copy(address.copied) : undefined}
      />
    </>
  );
  return (
    <WindowFrame {...frame} toolbar dark={false} bar={bar}>
      <div key={reloadKey} className="size-full">
        {renderContent()}
      </div>
      {isLoading && <LoadBar />}
    </WindowFrame>
  );
}

/** The workspace file of a served page, or of a replay that has no screenshot. */
function servedFileOf(view: BrowserView, known: readonly string[]): string | undefined {
  const url = view.kind === "served" ? view.page.label : view.kind === "replay" && !view.replay.shot && view.replay.url;
  const path = url && htmlPathFromUrl(url);
  return path ? resolveWorkspaceHtml(path, known, view.kind === "served" ? view.page.command : undefined) : undefined;
}
