import type { DesignContent, DesignVersion } from "@shared/bridge/design";
import type { DesignArtboard, DesignNode } from "@shared/design/types";
import { BookmarkPlus, RotateCcw, X } from "lucide-react";
import { type FormEvent, useCallback, useEffect, useRef, useState } from "react";
import { bridgeErrorText } from "@/lib/bridge/bridge-error";
import { isImeComposing } from "@/lib/keyboard/composition";
import { type Loading, useLoaded, useLoading } from "@/lib/loading/use-loading";
import { useAction } from "@/lib/local-api/use-action";
import { showNotice } from "@/lib/notices/notices";
import { useReturnFocus } from "@/lib/overlays/use-return-focus";
import { formatDateTime } from "@/lib/time/clock-time";
import { Button, ErrorLine, IconButton, LoadedView, SelectField, Spinner, TextField } from "@/ui";
import { showBoard } from "../actions/boards";
import { showHint } from "../actions/editor";
import { TitledMessage } from "../chrome/design-layout";
import { useCapturedKeys } from "../chrome/use-captured-keys";
import { useDesignSession, useEditorState } from "../session-context";
import { copyBoardFromVersion } from "./copy-board";
import { restoreVersion, saveVersion } from "./save-restore";
import { VersionBoardsViewer } from "./version-boards";
import { VersionList } from "./version-list";
import { versionTitle } from "./version-texts";

/** Shows the versions of the open design above the canvas. `revision` increases with each saved version. */
export function VersionHistoryPanel({ revision }: { readonly revision: number }) {
  const session = useDesignSession();
  const ref = useRef<HTMLElement>(null);
  const [ownSaves, setOwnSaves] = useState(0);
  const [selected, setSelected] = useState<DesignVersion>();
  const [pageId, setPageId] = useState(session.editor.get().pageId);
  const versions = useVersions(revision + ownSaves);
  const close = () => session.editor.set({ historyOpen: false });

  useReturnFocus();
  useEffect(() => ref.current?.focus(), []);
  useCapturedKeys({ Escape: close });

  return (
    <section
      ref={ref}
      tabIndex={-1}
      aria-label="Version history"
      className="absolute inset-0 flex bg-inset text-ink outline-none"
    >
      {selected ? (
        <VersionView key={selected.id} version={selected} pageId={pageId} onPageChange={setPageId} onRestored={close} />
      ) : (
        <Empty
          title="Pick a version"
          detail="Its boards show here as they were. Restore it, or copy one board back into your design."
        />
      )}
      <aside className="flex w-75 flex-none flex-col border-l bg-panel">
        <header className="flex items-center py-2 pr-2 pl-4">
          <h2 className="flex-1 font-semibold">Version history</h2>
          <IconButton label="Close version history" icon={<X />} onClick={close} />
        </header>
        <NamedVersionForm onSaved={() => setOwnSaves((count) => count + 1)} />
        <LoadedView of={versions} loading="Loading the versions…">
          {(loaded) => <VersionList versions={loaded} selectedId={selected?.id} onSelect={setSelected} />}
        </LoadedView>
      </aside>
    </section>
  );
}

function useVersions(revision: number): Loading<readonly DesignVersion[]> {
  const { bridge, folder } = useDesignSession();
  const load = useCallback(async () => {
    if (!bridge.versions) throw new Error("Version history needs a newer Orvane app");
    return bridge.versions(folder);
  }, [bridge, folder]);
  return useLoading(load, { reloadKey: revision });
}

function NamedVersionForm({ onSaved }: { readonly onSaved: () => void }) {
  const session = useDesignSession();
  const [name, setName] = useState<string | null>(null);
  const { isRunning, error, run } = useAction({ title: "The version was not saved" });

  function saveNamedVersion(event: FormEvent) {
    event.preventDefault();
    const trimmed = name?.trim();
    if (!trimmed) return;
    const saveNamed = async () => {
      await saveVersion(session, { kind: "named", name: trimmed });
      showNotice({ text: `Saved version “${trimmed}”` });
    };
    void run(saveNamed, () => {
      setName(null);
      onSaved();
    });
  }

  if (name === null) {
    return (
      <Button icon={<BookmarkPlus />} className="mx-3 mb-2" onClick={() => setName("")}>
        Save a version…
      </Button>
    );
  }
  return (
    <form className="flex flex-col gap-2 px-3 pb-3" onSubmit={saveNamedVersion}>
      <TextField
        autoFocus
        label="Version name"
        placeholder="Name this version"
        maxLength={80}
        value={name}
        onChange={(event) => setName(event.target.value)}
        onKeyDown={(event) => event.key === "Escape" && !isImeComposing(event.nativeEvent) && setName(null)}
      />
      <ErrorLine text={bridgeErrorText(error)} />
      <div className="flex justify-end gap-2">
        <Button variant="plain" onClick={() => setName(null)}>
          Cancel
        </Button>
        <Button type="submit" variant="accent" busy={isRunning} disabled={name.trim() === ""}>
          Save
        </Button>
      </div>
    </form>
  );
}

interface ShownPage {
  /** The page to show. If the version does not contain it, the first page is shown. */
  readonly pageId: string | null;
  readonly onPageChange: (id: string) => void;
}

interface VersionViewProps extends ShownPage {
  readonly version: DesignVersion;
  readonly onRestored: () => void;
}

/** Shows one version. Use the version's id as its key. */
function VersionView({ version, onRestored, ...shownPage }: VersionViewProps) {
  const session = useDesignSession();
  const { bridge, folder } = session;
  const content = useLoaded(
    useCallback(async () => bridge.readVersion?.(folder, version.id), [bridge, folder, version.id]),
  );
  const { isRunning: isRestoring, run } = useAction<boolean>();
  const restoreShownVersion = (loaded: DesignContent) =>
    void run(
      () => restoreVersion(session, version, loaded),
      (isRestored) => isRestored && onRestored(),
    );

  const loaded = content.status === "loaded" ? content.value : undefined;
  return (
    <div className="flex min-w-0 flex-1 flex-col">
      <header className="flex flex-wrap items-center gap-x-3 gap-y-2 border-b bg-panel px-4 py-2">
        <div className="min-w-0 flex-1 basis-40">
          <h2 className="truncate font-semibold">{versionTitle(version)}</h2>
          <p className="truncate text-ink-secondary text-sm">{formatDateTime(version.at)} · read-only</p>
        </div>
        <Button
          variant="accent"
          icon={<RotateCcw />}
          busy={isRestoring}
          disabled={!loaded}
          onClick={() => loaded && restoreShownVersion(loaded)}
        >
          Restore this version
        </Button>
      </header>
      {loaded && <PageOfVersion content={loaded} {...shownPage} />}
      {content.status === "loading" && (
        <div className="grid flex-1 place-items-center">
          <Spinner />
        </div>
      )}
      {content.status === "failed" && (
        <Empty title="This version can't be shown" detail={bridgeErrorText(content.error)} />
      )}
    </div>
  );
}

function PageOfVersion({ content, pageId, onPageChange }: ShownPage & { readonly content: DesignContent }) {
  const session = useDesignSession();
  const editorPageId = useEditorState((state) => state.pageId);
  const { pages } = content.manifest;
  const page = pages.find(({ id }) => id === pageId) ?? pages[0];

  function copyBoard(board: DesignArtboard, tree: DesignNode) {
    let copyId = "";
    try {
      session.document.commit((snapshot) => {
        const copied = copyBoardFromVersion(snapshot, editorPageId, board, tree, content.tokens);
        copyId = copied.id;
        return copied.snapshot;
      });
      showHint(session, `Copied ${board.name} into the design`);
      showBoard(session, copyId);
    } catch (error) {
      showHint(session, bridgeErrorText(error));
    }
  }

  return (
    <>
      {pages.length > 1 && (
        <div className="border-b bg-panel px-4 py-2">
          <SelectField
            label="Page"
            className="w-fit"
            value={page?.id}
            onChange={(event) => onPageChange(event.target.value)}
          >
            {pages.map(({ id, name }) => (
              <option key={id} value={id}>
                {name}
              </option>
            ))}
          </SelectField>
        </div>
      )}
      {page && page.artboards.length > 0 ? (
        <VersionBoardsViewer
          key={page.id}
          boards={page.artboards}
          content={content}
          background={page.background}
          onCopy={copyBoard}
        />
      ) : (
        <Empty title="No boards on this page" detail="This page was empty in this version." />
      )}
    </>
  );
}

function Empty({ title, detail }: { readonly title: string; readonly detail: string }) {
  return (
    <div className="grid flex-1 place-content-center p-8">
      <TitledMessage title={title} detail={detail} />
    </div>
  );
}
