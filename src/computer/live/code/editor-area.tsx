import { CodeXml } from "lucide-react";
import { memo } from "react";
import { useCheckedImage } from "@/lib/images/check-svg";
import { loadPageImage, useWorkspaceHtmlPage } from "@/lib/workspace/use-workspace-html-page";
import type { WorkspaceOwner } from "@/lib/workspace/workspace-file";
import { useAppStore } from "@/store";
import { SandboxedHtml } from "@/ui/sandboxed-html";
import { MarkdownFilePreview, OfficePreview, officeKindOf } from "../../previews";
import type { FileOp } from "../activity/file-ops";
import { isHtmlPath, looksTruncatedHtml } from "../activity/file-tables";
import { shownFileName } from "../activity/wording";
import type { EditorMode } from "../desktop/desktop-state";
import { Centered, LoadingPage, ScrollArea, SkeletonLines, UnreadableFile } from "../parts/placeholders";
import { TypedText } from "../parts/typed-text";
import type { FileRead } from "../parts/use-file-read";

const MARKDOWN_PATH = /\.(?:mdx?|markdown)$/i;
const SVG_PATH = /\.svg$/i;
/** Longer lines are not laid out: the single line of a minified file would block the page. */
const MAX_LINE_LENGTH = 5000;

const LINE_COLORS: readonly (readonly [RegExp, string])[] = [
  [/^\s*(?:#|\/\/|<!--)/, "text-success"],
  [/^\s*<\/?[a-z]/i, "text-(--color-file-code)"],
  [/^\s*[-*]/, "text-(--color-file-html)"],
];

interface EditorAreaProps {
  readonly owner: WorkspaceOwner;
  readonly file: FileOp;
  readonly read: FileRead;
  readonly content: string | undefined;
  /** The lines of `content` that the code view shows. */
  readonly lines: readonly string[] | undefined;
  readonly mode: EditorMode;
  readonly isWriting: boolean;
}

export function isPreviewable(path: string): boolean {
  return isHtmlPath(path) || MARKDOWN_PATH.test(path) || SVG_PATH.test(path) || officeKindOf(path) !== undefined;
}

export function EditorArea({ owner, file, read, content, lines, mode, isWriting }: EditorAreaProps) {
  const hasData = content !== undefined || read.bytes !== undefined;
  if (mode === "preview" && !isWriting && hasData && isPreviewable(file.path)) {
    return <Preview key={file.path} owner={owner} path={file.path} read={read} content={content} />;
  }
  if (!lines) {
    if (read.unavailable) return <UnreadableFile path={file.path} />;
    return (
      <Centered>
        {read.bytes ? "This file has no text to show." : file.verb === "Read" ? "Reading…" : "Opening…"}
      </Centered>
    );
  }
  return (
    <ScrollArea className="whitespace-pre py-2 font-mono">
      {isWriting ? (
        <TypedText
          key={file.stepId}
          text={lines.join("\n")}
          className="wrap-anywhere block whitespace-pre-wrap px-14"
        />
      ) : (
        <NumberedLines lines={lines} />
      )}
    </ScrollArea>
  );
}

export function EmptyEditor({ starting }: { readonly starting: boolean }) {
  if (starting) {
    return (
      <div className="space-y-4 p-6 text-ink-secondary">
        <p>Starting a new file…</p>
        <SkeletonLines widths={[70, 92, 55, 80]} />
      </div>
    );
  }
  return (
    <Centered>
      <CodeXml className="size-14 stroke-1 text-ink-tertiary" />
      Open a file from the File Manager
    </Centered>
  );
}

function Preview({
  owner,
  path,
  read,
  content,
}: { readonly path: string } & Pick<EditorAreaProps, "owner" | "read" | "content">) {
  const officeKind = officeKindOf(path);
  if (officeKind) {
    // Focusable, so that a click beside a small sheet moves the focus here, where the arrow keys do not switch the
    // step.
    return (
      <div data-own-arrow-keys tabIndex={-1} className="size-full outline-none">
        <OfficePreview kind={officeKind} bytes={read.bytes} text={content} />
      </div>
    );
  }
  const text = content ?? "";
  if (MARKDOWN_PATH.test(path)) return <MarkdownFilePreview text={text} owner={owner} path={path} />;
  if (SVG_PATH.test(path)) return <SvgPreview name={shownFileName(path)} text={text} />;
  if (read.text === undefined && !read.unavailable && looksTruncatedHtml(text)) return <LoadingPage />;
  return <PagePreview owner={owner} path={path} text={text} />;
}

interface PagePreviewProps {
  readonly owner: WorkspaceOwner;
  readonly path: string;
  readonly text: string;
}

function PagePreview({ owner, path, text }: PagePreviewProps) {
  // Load the page again after each turn, which can change its styles, scripts and pictures without changing its text.
  const isBusy = useAppStore(({ bots }) => bots.find(({ id }) => id === owner.botId)?.busy);
  const { html } = useWorkspaceHtmlPage(owner.botId, owner.threadId, path, {
    refreshKey: `${isBusy} ${text}`,
    mayWake: false,
    content: text,
  });
  if (html === undefined) return <LoadingPage />;
  return (
    <SandboxedHtml
      title={shownFileName(path)}
      html={html}
      loadImage={(reference) => loadPageImage(owner, reference, path)}
      sandbox="allow-scripts"
      className="scheme-light size-full bg-white"
    />
  );
}

function SvgPreview({ name, text }: { readonly name: string; readonly text: string }) {
  const url = useCheckedImage(`data:image/svg+xml;charset=utf-8,${encodeURIComponent(text)}`);
  return <img src={url} alt={name} className="size-full bg-white object-contain p-4" />;
}

const NumberedLines = memo(function NumberedLines({ lines }: { readonly lines: readonly string[] }) {
  return lines.map((line, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the index is the line number
    <div key={index} className={LINE_COLORS.find(([start]) => start.test(line))?.[1]}>
      <span aria-hidden="true" className="inline-block w-14 select-none pr-4 text-right text-ink-secondary">
        {index + 1}
      </span>
      {line.length > MAX_LINE_LENGTH ? `${line.slice(0, MAX_LINE_LENGTH)}…` : line}
    </div>
  ));
});
