import { useSyncExternalStore } from "react";
import { keepPreviewsSignedIn, previewSignIn } from "@/lib/workspace/preview-sign-in";
import type { LoadedPage } from "@/lib/workspace/use-workspace-html-page";
import { Skeleton } from "@/ui";
import { guardFocus, SERVED_PAGE_POLICY } from "@/ui/focus-guard";
import { HtmlPreviewFrame } from "@/ui/html-preview-frame";
import type { FileOp } from "../activity/file-ops";
import { looksTruncatedHtml } from "../activity/file-tables";
import { LoadingPage, UnreadableFile } from "../parts/placeholders";

/** A page that the bot's computer serves. It loads after the attempt to sign in, whether or not that succeeded. */
export function LivePageFrame({ url, reloadKey }: { readonly url: string; readonly reloadKey: string }) {
  const { isDone, error } = useSyncExternalStore(keepPreviewsSignedIn, previewSignIn);
  if (!isDone && error === undefined) return <Skeleton className="size-full" />;
  return (
    <iframe
      key={reloadKey}
      src={url}
      title="Live page"
      sandbox="allow-scripts allow-same-origin allow-forms"
      allow={SERVED_PAGE_POLICY}
      ref={guardFocus}
      className="scheme-light size-full bg-white"
    />
  );
}

interface HtmlFilePageProps {
  readonly file: FileOp;
  readonly loaded: LoadedPage;
  readonly title: string;
  readonly itemsKey?: string;
  readonly query?: string;
  readonly onLink?: (reference: string, isClicked: boolean) => void;
}

/** Renders an HTML file. Until the file has loaded, it shows the text from the tool call. */
export function HtmlFilePage({ file: { path, content, verb }, loaded, title, ...frameProps }: HtmlFilePageProps) {
  const isWhole = content !== undefined && verb !== "Edited" && !looksTruncatedHtml(content);
  const html = loaded.html ?? (isWhole || loaded.failed ? content : undefined);
  if (html !== undefined) return <HtmlPreviewFrame html={html} title={title} {...frameProps} />;
  return loaded.failed ? <UnreadableFile path={path} /> : <LoadingPage />;
}

export function LoadBar() {
  return <div className="portal-load absolute top-0 left-0 h-0.75 w-1/3 bg-(--portal-selection)" />;
}
