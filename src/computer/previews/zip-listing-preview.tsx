import { withoutBidiControls } from "@shared/values/bidi-controls";
import { ChevronLeft, Folder } from "lucide-react";
import { useCallback, useMemo, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { formatBytes } from "@/lib/attachments/byte-size";
import { useLoaded } from "@/lib/loading/use-loading";
import { countOf } from "@/lib/text/count-of";
import { readZipText, type ZipListEntry, zipEntryList } from "@/lib/zip/zip-reader";
import { Button } from "@/ui";
import { classNames } from "@/ui/class-names";
import { CodeFilePreview } from "./code-file-preview";
import { FileKindSymbol } from "./file-kind-icon";
import { PreviewNotice, ScrollArea } from "./preview-parts";
import { useVisibleRows } from "./use-visible-rows";

const ROW_HEIGHT = 32;

interface ZipListingPreviewProps {
  readonly bytes: Uint8Array;
  /** "dark" ignores the user's skin, for use inside dark windows. */
  readonly tone?: "app" | "dark";
}

export function ZipListingPreview({ bytes, tone = "app" }: ZipListingPreviewProps) {
  const entries = useMemo(() => listEntries(bytes), [bytes]);
  const [chosen, setChosen] = useState<{ entry: ZipListEntry; row: HTMLElement }>();
  const open = chosen && entries?.includes(chosen.entry) ? chosen : undefined;

  function goBack() {
    flushSync(() => setChosen(undefined));
    open?.row.focus();
  }

  return (
    <div data-skin={tone === "dark" ? "graphite" : undefined} className="relative size-full text-ink">
      {!entries && <PreviewNotice text="This zip can't be read." />}
      {entries?.length === 0 && <PreviewNotice text="This zip is empty." />}
      {entries && entries.length > 0 && (
        // The listing stays mounted under an open entry, to keep its scroll position.
        <div className={classNames("flex size-full flex-col", open && "invisible")}>
          <EntryList entries={entries} onOpen={(entry, row) => setChosen({ entry, row })} />
        </div>
      )}
      {open && <EntryText bytes={bytes} entry={open.entry} onBack={goBack} />}
    </div>
  );
}

interface EntryListProps {
  readonly entries: readonly ZipListEntry[];
  readonly onOpen: (entry: ZipListEntry, row: HTMLElement) => void;
}

function EntryList({ entries, onOpen }: EntryListProps) {
  const scroller = useRef<HTMLElement>(null);
  const summary = useMemo(() => summarize(entries), [entries]);
  const { indexes, before, after } = useVisibleRows(scroller, entries.length, ROW_HEIGHT);
  return (
    <>
      <p className="border-b px-3 py-2 text-ink-secondary text-sm">{summary}</p>
      <ScrollArea ref={scroller} label="Files in the zip" className="p-1 [overflow-anchor:none]">
        <div style={{ paddingTop: before, paddingBottom: after }}>
          {indexes.map((index) => {
            const entry = entries[index];
            return entry && <EntryRow key={index} entry={entry} onOpen={onOpen} />;
          })}
        </div>
      </ScrollArea>
    </>
  );
}

function EntryRow({ entry, onOpen }: { readonly entry: ZipListEntry } & Pick<EntryListProps, "onOpen">) {
  const path = withoutBidiControls(entry.path);
  return (
    <button
      type="button"
      disabled={entry.dir}
      title={path}
      onClick={({ currentTarget }) => onOpen(entry, currentTarget)}
      className="flex w-full items-center gap-2 rounded-md px-2 text-start text-ink-secondary -outline-offset-2 transition-colors enabled:hover:bg-raised"
      style={{ height: ROW_HEIGHT }}
    >
      {entry.dir ? <Folder className="size-4" /> : <FileKindSymbol name={entry.path} />}
      <span className={classNames("flex-1 truncate", !entry.dir && "text-ink")}>{path}</span>
      {!entry.dir && <span className="fact flex-none">{formatFileSize(entry.size)}</span>}
    </button>
  );
}

interface EntryTextProps {
  readonly bytes: Uint8Array;
  readonly entry: ZipListEntry;
  readonly onBack: () => void;
}

function EntryText({ bytes, entry, onBack }: EntryTextProps) {
  const path = withoutBidiControls(entry.path);
  const result = useLoaded(useCallback(() => readZipText(bytes, entry), [bytes, entry]));
  const text = result.status === "loaded" ? result.value : undefined;
  const notice =
    result.status === "loading" ? "Opening…" : "No preview for this file. Ask the bot to unzip it to work with it.";
  return (
    <div className="absolute inset-0 flex flex-col">
      <div className="flex items-center gap-2 border-b py-1 ps-1 pe-3">
        <Button autoFocus variant="plain" icon={<ChevronLeft />} onClick={onBack}>
          Back
        </Button>
        <span title={path} className="flex-1 truncate">
          {path}
        </span>
        <span className="fact flex-none text-ink-secondary">{formatFileSize(entry.size)}</span>
      </div>
      {text === undefined ? <PreviewNotice text={notice} /> : <CodeFilePreview text={text} />}
    </div>
  );
}

function listEntries(bytes: Uint8Array): ZipListEntry[] | undefined {
  try {
    return zipEntryList(bytes);
  } catch {
    return undefined;
  }
}

function summarize(entries: readonly ZipListEntry[]): string {
  const files = entries.filter(({ dir }) => !dir);
  const total = files.reduce((sum, { size }) => sum + size, 0);
  return `${countOf(files.length, "file")} · ${formatFileSize(total)} unzipped`;
}

/** Like `formatBytes`, but in whole kilobytes. */
function formatFileSize(bytes: number): string {
  return bytes >= 1024 && bytes < 1024 * 1024 ? `${Math.round(bytes / 1024)} KB` : formatBytes(bytes);
}
