import { ChevronRight, FolderOpen, House, LayoutGrid, List, Moon, SearchX, Upload } from "lucide-react";
import { Fragment, type ReactNode, useMemo } from "react";
import { openLink } from "@/lib/links/open-link";
import { useAction } from "@/lib/local-api/use-action";
import { createStoredChoice, useStoredChoice } from "@/lib/storage/stored-choice";
import { EmptyPage, IconButton, LoadError, SearchField, Spinner, useFilePicker } from "@/ui";
import { PreviewSkeleton } from "../previews";
import { deployWorkspaceFolder, type SiteDeployment } from "./deploy";
import { DeployBanner, DeployControl, stillDeployingText } from "./deploy-control";
import { EntryList } from "./entry-list";
import { type FolderLayout, folderRows } from "./folder-rows";
import type { WorkspaceBrowser, WorkspaceBrowserState } from "./workspace-browser";
import { lastPathSegment, workspaceCrumbs } from "./workspace-paths";

const WORKSPACE_VIEW_KEY = "orvanebot.workspace.view";
const storedLayout = createStoredChoice<FolderLayout>(WORKSPACE_VIEW_KEY, ["grid", "list"]);

interface FolderViewProps {
  readonly botName: string;
  readonly browser: WorkspaceBrowser;
  readonly state: WorkspaceBrowserState;
  readonly onUpload: (files: readonly File[]) => void;
}

/** The current folder with its path, tools and entries. */
export function FolderView({ botName, browser, state, onUpload }: FolderViewProps) {
  const { folder, listings, search, status, loadingFolder, openingPath, error } = state;
  const entries = listings.get(folder);
  const layout = useStoredChoice(storedLayout);
  const rows = useMemo(() => entries && folderRows(entries, search, layout), [entries, search, layout]);
  const { botId, threadId } = browser.owner;
  const deploy = useAction<SiteDeployment>({
    key: `deploy ${botId} ${threadId}`,
    doneNotice: ({ folder, url }) => ({
      text: url ? `Live: ${url}` : stillDeployingText(folder),
      ...(url && { action: { label: "Open", run: () => openLink(url) } }),
      shownMs: Number.POSITIVE_INFINITY,
    }),
  });
  const searchLabel = `Search in ${lastPathSegment(folder)}`;

  return (
    <>
      <div className="flex flex-none items-center gap-0.5 border-t py-1.5 pr-2.5 pl-1">
        <FolderCrumbs folder={folder} onNavigate={(path) => browser.navigate(path)} />
        <DeployControl
          key={folder}
          folder={folder}
          entries={entries ?? []}
          isWorking={deploy.isRunning}
          onDeploy={(path) => deploy.run(() => deployWorkspaceFolder(browser.owner, path))}
        />
        <UploadButton onUpload={onUpload} />
        <IconButton
          icon={<LayoutGrid />}
          label="Grid view"
          hint="Grid"
          pressed={layout === "grid"}
          onClick={() => storedLayout.set("grid")}
        />
        <IconButton
          icon={<List />}
          label="List view"
          hint="List"
          pressed={layout === "list"}
          onClick={() => storedLayout.set("list")}
        />
      </div>
      <DeployBanner deploy={deploy} />
      <SearchField
        label={searchLabel}
        placeholder={searchLabel}
        className="mx-3 flex-none"
        value={search}
        onChange={({ target }) => browser.setSearch(target.value)}
      />
      {renderBody()}
    </>
  );

  function renderBody(): ReactNode {
    if (rows?.length) {
      return (
        <EntryList
          key={folder}
          rows={rows}
          layout={layout}
          openingPath={openingPath}
          onChoose={({ type, path }) => (type === "directory" ? browser.navigate(path) : browser.openFile(path))}
        />
      );
    }
    if (rows && search.trim()) {
      const hasFolders = entries?.some(({ type }) => type === "directory");
      const hint = hasFolders ? "Folders inside this one are not searched." : "Try a different name.";
      return <EmptyPage compact icon={<SearchX />} title="Nothing matches" text={hint} />;
    }
    if (rows) {
      return (
        <EmptyPage
          compact
          icon={<FolderOpen />}
          title="This folder is empty"
          text={`Ask ${botName} to create something here.`}
        />
      );
    }
    if (error) {
      return (
        <div className="p-3">
          <LoadError reason={error} onRetry={() => browser.navigate(folder)} />
        </div>
      );
    }
    if (status === "stopped") {
      return (
        <EmptyPage
          compact
          icon={<Moon />}
          title={`${botName}'s computer is sleeping`}
          text="Its files are kept. Wake it to see them."
        />
      );
    }
    if (loadingFolder === folder && status !== "running") {
      return (
        <EmptyPage
          compact
          icon={<Spinner />}
          title={`Waking ${botName}'s computer`}
          text="The first open of a sleeping box takes a moment."
        />
      );
    }
    return (
      <div className="min-h-0 flex-1 overflow-hidden">
        <PreviewSkeleton />
      </div>
    );
  }
}

function FolderCrumbs({
  folder,
  onNavigate,
}: {
  readonly folder: string;
  readonly onNavigate: (path: string) => void;
}) {
  return (
    <nav
      aria-label="Folder path"
      className="flex min-w-0 flex-1 items-center overflow-x-auto p-1 [scrollbar-width:none]"
    >
      {workspaceCrumbs(folder).map(({ label, path }, index) => (
        <Fragment key={path}>
          {index > 0 && <ChevronRight className="size-3 text-ink-tertiary" />}
          <button
            type="button"
            disabled={path === folder}
            className="flex h-control min-w-8 items-center gap-1.5 rounded-sm px-1.5 transition-colors enabled:text-ink-secondary enabled:hover:bg-raised disabled:font-medium"
            onClick={() => onNavigate(path)}
          >
            {index === 0 && <House className="size-3.5" />}
            <span className="truncate">{label}</span>
          </button>
        </Fragment>
      ))}
    </nav>
  );
}

/** Uploads files for users who cannot drag and drop them: by keyboard or on a phone. */
function UploadButton({ onUpload }: Pick<FolderViewProps, "onUpload">) {
  const [openPicker, picker] = useFilePicker(onUpload, { multiple: true });
  return (
    <>
      <IconButton icon={<Upload />} label="Upload files" onClick={openPicker} />
      {picker}
    </>
  );
}
