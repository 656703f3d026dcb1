import { Check, ChevronLeft, Copy, Download, MessageSquare } from "lucide-react";
import { useMemo, useState } from "react";
import { formatBytes } from "@/lib/attachments/byte-size";
import { memo } from "@/lib/language/use-language";
import { toDisplayWorkspacePath } from "@/lib/workspace/display-path";
import type { WorkspaceFile, WorkspaceOwner } from "@/lib/workspace/workspace-file";
import { Button, FileName, IconButton, useCopy } from "@/ui";
import { FileKindIcon, fileKindLabel } from "../previews";
import { chooseViewer, hasSourceView } from "./choose-viewer";
import { downloadOpenFile, fileSize, withText } from "./file-bytes";
import { FileContent } from "./file-content";
import { displayEntryName, lastPathSegment, parentWorkspacePath } from "./workspace-paths";

const COPIED_SHOWN_MS = 1500;

/** Memoised because the panel renders on every change of the bot, which must not render a large file again. */
const MemoizedFileContent = memo(FileContent);

interface FileViewerProps {
  readonly owner: WorkspaceOwner;
  readonly file: WorkspaceFile;
  readonly onBack: () => void;
  readonly onAskAbout?: (path: string) => void;
}

/** An open file with its tools. Key it by path: it holds the choice between preview and source. */
export function FileViewer({ owner, file, onBack, onAskAbout }: FileViewerProps) {
  const name = lastPathSegment(file.path);
  const size = useMemo(() => formatBytes(fileSize(file)), [file]);
  const shown = useMemo(() => withText(file), [file]);
  const viewer = chooseViewer(shown);
  const [showsSource, setShowsSource] = useState(false);
  const { isCopied, copy } = useCopy(COPIED_SHOWN_MS);
  return (
    <div className="flex min-h-0 flex-1 flex-col border-t">
      <div className="flex flex-none items-center gap-2 px-2.5 pt-2.5">
        <IconButton icon={<ChevronLeft />} label="Back to folder" hint="Back (Esc)" data-back onClick={onBack} />
        <FileKindIcon name={name} />
        <div className="min-w-0">
          <h3 className="font-medium" title={displayEntryName(name)}>
            <FileName name={displayEntryName(name)} />
          </h3>
          <p className="truncate text-ink-secondary text-sm">
            {fileKindLabel(name)} · {size} ·{" "}
            <span className="font-mono text-xs">{toDisplayWorkspacePath(parentWorkspacePath(file.path))}</span>
          </p>
        </div>
      </div>
      <div className="flex flex-none flex-wrap items-center justify-end gap-0.5 border-b px-2.5 py-2">
        {hasSourceView(viewer) && (
          <div className="mr-auto flex gap-0.5">
            {[false, true].map((isSource) => (
              <Button
                key={String(isSource)}
                variant={isSource === showsSource ? "raised" : "plain"}
                aria-pressed={isSource === showsSource}
                onClick={() => setShowsSource(isSource)}
              >
                {isSource ? "Source" : "Preview"}
              </Button>
            ))}
          </div>
        )}
        {onAskAbout && (
          <Button
            variant="plain"
            icon={<MessageSquare />}
            title="Ask the bot about this file"
            onClick={() => onAskAbout(file.path)}
          >
            Ask about it
          </Button>
        )}
        {shown.type === "text" && (
          <Button
            variant="plain"
            icon={isCopied ? <Check className="text-success" /> : <Copy />}
            title="Copy contents"
            onClick={() => copy(shown.content ?? "")}
          >
            <span className="@max-[32rem]:sr-only">{isCopied ? "Copied" : "Copy"}</span>
          </Button>
        )}
        <Button variant="plain" icon={<Download />} title="Download" onClick={() => downloadOpenFile(file)}>
          <span className="@max-[32rem]:sr-only">Download</span>
        </Button>
      </div>
      <div className="min-h-0 flex-1">
        <MemoizedFileContent
          owner={owner}
          file={shown}
          viewer={showsSource && hasSourceView(viewer) ? "source" : viewer}
        />
      </div>
    </div>
  );
}
