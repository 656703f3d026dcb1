import { Download } from "lucide-react";
import { type ReactNode, useMemo, useState } from "react";
import { useCheckedImage } from "@/lib/images/check-svg";
import { openWorkspaceFile } from "@/lib/workspace/open-file";
import { usePageLinks } from "@/lib/workspace/use-page-links";
import { useWorkspaceHtmlPage } from "@/lib/workspace/use-workspace-html-page";
import type { WorkspaceFile, WorkspaceOwner } from "@/lib/workspace/workspace-file";
import { useAppStore } from "@/store";
import { Button, Skeleton } from "@/ui";
import { HtmlPreviewFrame } from "@/ui/html-preview-frame";
import {
  CodeFilePreview,
  DelimitedTablePreview,
  EmbeddedPage,
  FileKindIcon,
  MarkdownFilePreview,
  OfficePreview,
  officeKindOf,
  ZipListingPreview,
} from "../previews";
import { useObjectUrl } from "../previews/use-object-url";
import type { Viewer } from "./choose-viewer";
import { BYTES_TYPE, downloadOpenFile, fileBytes } from "./file-bytes";
import { lastPathSegment } from "./workspace-paths";

interface FileProps {
  readonly file: WorkspaceFile;
}

interface FileContentProps extends FileProps {
  readonly owner: WorkspaceOwner;
  readonly viewer: Viewer;
}

export function FileContent({ owner, file, viewer }: FileContentProps) {
  const text = file.content ?? "";
  switch (viewer) {
    case "picture":
    case "video":
    case "audio":
      return <Media file={file} kind={viewer} />;
    case "pdf":
      return <Pdf file={file} />;
    case "zip":
    case "office":
      return <Archive file={file} />;
    case "none":
      return <NoPreview file={file}>No preview for this file type{file.mimeType && ` (${file.mimeType})`}.</NoPreview>;
    case "html":
      return <WebPage owner={owner} file={file} />;
    case "markdown":
      return <MarkdownFilePreview text={text} owner={owner} path={file.path} />;
    case "sheet":
      return <DelimitedTablePreview text={text} />;
    case "source":
      return <CodeFilePreview text={text} />;
  }
}

function WebPage({ owner, file }: Pick<FileContentProps, "owner" | "file">) {
  // Load the page again after each turn, even if the HTML file is unchanged: the bot may have changed a style sheet,
  // script or picture that the page loads.
  const isBusy = useAppStore(({ bots }) => bots.find(({ id }) => id === owner.botId)?.busy);
  const { path, services } = usePageLinks(owner, file.path, openWorkspaceFile);
  const { html, failed } = useWorkspaceHtmlPage(owner.botId, owner.threadId, path, {
    refreshKey: `${isBusy} ${file.content}`,
    content: path === file.path ? (file.content ?? "") : undefined,
  });
  const name = lastPathSegment(path);
  if (failed) return <NoPreview file={file}>This page leads to {name}, which can't be read.</NoPreview>;
  if (html === undefined) return <Skeleton className="size-full" />;
  return <HtmlPreviewFrame isOpenedByUser html={html} title={name} {...services} />;
}

function Media({ file, kind }: FileProps & { readonly kind: "picture" | "video" | "audio" }) {
  const [damagedFile, setDamagedFile] = useState<WorkspaceFile>();
  if (damagedFile === file) return <DamagedFile file={file} />;
  const onError = () => setDamagedFile(file);
  return (
    <Centered>
      {kind === "audio" && <FileKindIcon name={lastPathSegment(file.path)} size="large" />}
      {kind === "picture" ? (
        <Picture file={file} onError={onError} />
      ) : (
        <Player file={file} Tag={kind} onError={onError} />
      )}
    </Centered>
  );
}

/** Uses a data URL: an object URL would give the scripts in an SVG the app's origin if it were opened in a tab. */
function Picture({ file, onError }: FileProps & { readonly onError: () => void }) {
  const url = useMemo(() => {
    const { content = "", encoding, mimeType } = file;
    if (encoding === "base64") return `data:${mimeType};base64,${content}`;
    return `data:image/svg+xml;charset=utf-8,${encodeURIComponent(content)}`;
  }, [file]);
  return (
    <img
      src={useCheckedImage(url)}
      alt={lastPathSegment(file.path)}
      className="checkerboard max-h-full max-w-full"
      onError={onError}
    />
  );
}

function Player({ file, Tag, onError }: FileProps & { readonly Tag: "video" | "audio"; readonly onError: () => void }) {
  const url = useFileUrl(file, file.mimeType?.startsWith(`${Tag}/`) ? file.mimeType : BYTES_TYPE);
  return url && <Tag src={url} controls className="min-h-0 w-full" onError={onError} />;
}

function Pdf({ file }: FileProps) {
  // The frame has the app's origin, so the computer must not choose the type: HTML would run as the app.
  const url = useFileUrl(file, "application/pdf");
  if (!file.content) return <DamagedFile file={file} />; // the browser's viewer stays blank for an empty file
  return url && <EmbeddedPage url={url} title={lastPathSegment(file.path)} />;
}

function Archive({ file }: FileProps) {
  const bytes = useMemo(() => fileBytes(file), [file]);
  const kind = officeKindOf(file.path);
  return kind ? <OfficePreview kind={kind} bytes={bytes} /> : <ZipListingPreview bytes={bytes} />;
}

function DamagedFile({ file }: FileProps) {
  return <NoPreview file={file}>This file can't be shown. It may be damaged.</NoPreview>;
}

function NoPreview({ file, children }: FileProps & { readonly children: ReactNode }) {
  return (
    <Centered>
      <FileKindIcon name={lastPathSegment(file.path)} size="large" />
      <p className="wrap-anywhere text-center text-ink-secondary">{children}</p>
      <Button icon={<Download />} onClick={() => downloadOpenFile(file)}>
        Download
      </Button>
    </Centered>
  );
}

function Centered({ children }: { readonly children: ReactNode }) {
  return <div className="flex size-full flex-col items-center justify-center gap-3 p-4">{children}</div>;
}

function useFileUrl(file: WorkspaceFile, type: string): string | undefined {
  const bytes = useMemo(() => fileBytes(file), [file]);
  return useObjectUrl(bytes, type);
}
