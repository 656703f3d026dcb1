import { Download, Upload } from "lucide-react";
import { type KeyboardEvent, type RefObject, useEffect, useEffectEvent, useLayoutEffect, useRef } from "react";
import { useIsPhoneLayout } from "@/lib/layout/layout-class";
import { pushBackHandler } from "@/lib/overlays/back-handlers";
import { focusFirstOf, isFocusLost } from "@/lib/overlays/focus";
import type { Bot } from "@/lib/records/bot";
import { WORKSPACE_ROOT } from "@/lib/workspace/workspace";
import { useMessageFileDownload } from "@/media";
import { Banner, Button, ErrorLine, Spinner, useBriefValue } from "@/ui";
import { classNames } from "@/ui/class-names";
import { ComputerStatusBar } from "./computer-status-bar";
import { FileViewer } from "./file-viewer";
import { FolderView } from "./folder-view";
import { useWorkspaceBrowser } from "./use-workspace-browser";
import { useWorkspaceUpload } from "./use-workspace-upload";
import type { WorkspaceBrowserState } from "./workspace-browser";
import { lastPathSegment, parentWorkspacePath } from "./workspace-paths";

const TOAST_SHOWN_MS = 5000;

interface WorkspaceFilesViewProps {
  readonly bot: Pick<Bot, "id" | "threadId" | "name" | "busy">;
  readonly onAskAbout?: (path: string) => void;
}

/** The file browser of the computer of the bot's current thread. Key it by thread. */
export function WorkspaceFilesView({ bot, onAskAbout }: WorkspaceFilesViewProps) {
  const view = useRef<HTMLDivElement>(null);
  const { browser, state } = useWorkspaceBrowser(bot, view);
  const { folder, file, fileError, largeFile } = state;
  useFocusRecovery(view, state);

  const [toast, showToast] = useBriefValue<string>(TOAST_SHOWN_MS);
  const { over, uploading, handlers, upload, question } = useWorkspaceUpload({
    ...browser.owner,
    dir: folder,
    onDone(text) {
      if (text) showToast(text);
      void browser.reloadQuietly(folder);
    },
  });

  const goBack = useEffectEvent(() => (file ? browser.closeFile() : browser.navigate(parentWorkspacePath(folder))));
  const isBackPossible = useIsPhoneLayout() && (file !== undefined || folder !== WORKSPACE_ROOT);
  useEffect(() => (isBackPossible ? pushBackHandler(() => goBack()) : undefined), [isBackPossible]);

  function handleKeyDown(event: KeyboardEvent) {
    const isTyping = event.target instanceof Element && event.target.matches("input, textarea");
    const isInView = event.target instanceof Node && view.current?.contains(event.target); // false in an open menu, which is rendered in a portal
    if (event.defaultPrevented || isTyping || !isInView) return;
    if (event.key === "Escape" && file) browser.closeFile();
    else if (event.key === "Backspace" && !file && folder !== WORKSPACE_ROOT) {
      browser.navigate(parentWorkspacePath(folder));
    } else return;
    event.preventDefault();
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys and drops are shortcuts for buttons inside
    <div
      ref={view}
      tabIndex={-1}
      className="relative flex min-h-0 flex-1 flex-col outline-none"
      onKeyDown={handleKeyDown}
      {...handlers}
    >
      <ComputerStatusBar botName={bot.name} browser={browser} state={state} />
      <div className="relative flex min-h-0 flex-1 flex-col">
        {/* The folder stays laid out under an open file, so that it keeps its scroll position. */}
        <div className={classNames("flex min-h-0 flex-col", file ? "invisible absolute inset-0" : "flex-1")}>
          <FolderView botName={bot.name} browser={browser} state={state} onUpload={upload} />
        </div>
        {file && (
          <FileViewer
            key={file.path}
            owner={browser.owner}
            file={file}
            onBack={() => browser.closeFile()}
            onAskAbout={onAskAbout}
          />
        )}
      </div>
      {fileError && (
        <div className="flex-none p-3">
          <Banner>
            {fileError}
            {largeFile && <LargeFileDownload key={largeFile} threadId={bot.threadId} path={largeFile} />}
          </Banner>
        </div>
      )}
      <div role="status" className="pointer-events-none absolute inset-x-3 bottom-4 z-10 flex justify-center">
        {(uploading || toast) && (
          <p className="wrap-anywhere flex items-center gap-2 rounded-lg bg-card px-3.5 py-2.5 shadow-md">
            {uploading && <Spinner />}
            {uploading ? "Uploading…" : toast}
          </p>
        )}
      </div>
      {over && (
        <div className="absolute inset-2 z-20 flex flex-col items-center justify-center gap-2 rounded-lg border-2 border-accent-border border-dashed bg-accent-tint/90 p-4 text-center font-medium">
          <Upload className="size-6 text-accent-text" />
          Drop to upload to {folder === WORKSPACE_ROOT ? "Workspace" : lastPathSegment(folder)}
        </div>
      )}
      {question}
    </div>
  );
}

function LargeFileDownload({ threadId, path }: { readonly threadId: string; readonly path: string }) {
  // No message refers to the file, so it is read from the thread's computer.
  const { download, save } = useMessageFileDownload(path, { threadId, messageId: "none" }, lastPathSegment(path));
  return (
    <div className="mt-2">
      <Button icon={<Download />} busy={download.state === "saving"} onClick={() => void save()}>
        Download
      </Button>
      {download.state === "failed" && <ErrorLine text={download.reason} />}
    </div>
  );
}

/**
 * Keeps focus in the view when the focused control unmounts because a file opens or closes, or the folder or status
 * changes.
 */
function useFocusRecovery(view: RefObject<HTMLElement | null>, { file, folder, status }: WorkspaceBrowserState): void {
  const hadFocus = view.current?.contains(document.activeElement) ?? false;
  const path = file?.path;
  const lastPath = useRef(path);
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs after each change that replaces controls
  useLayoutEffect(() => {
    const closedPath = lastPath.current;
    lastPath.current = path;
    const root = view.current;
    if (!root || !hadFocus) return;
    if (path !== closedPath) {
      const selector = path ? "[data-back]" : `[data-path="${CSS.escape(closedPath ?? "")}"]`;
      focusFirstOf([root.querySelector<HTMLElement>(selector), root]);
    } else if (isFocusLost() || document.activeElement?.matches(":disabled")) root.focus();
  }, [path, folder, status]);
}
