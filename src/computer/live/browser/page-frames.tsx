import { useSyncExternalStore } from "react";
import { canShowInFolder } from "@/lib/links/local-path";
import { collectPageAssets } from "@/lib/workspace/page-assets";
import { keepPreviewsSignedIn, previewSignIn } from "@/lib/workspace/preview-sign-in";
import type { PageServices } from "@/lib/workspace/use-page-links";
import type { LoadedPage } from "@/lib/workspace/use-workspace-html-page";
import { Button, Skeleton } from "@/ui";
import { guardFocus, SERVED_PAGE_POLICY } from "@/ui/focus-guard";
import { HtmlPreviewFrame } from "@/ui/html-preview-frame";
import type { FileOp } from "../activity/file-ops";
import { looksTruncatedHtml } from "../activity/file-tables";
import { openTouchedFile } from "../desktop/open-file";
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

interface HtmlFilePageProps extends PageServices {
  readonly file: FileOp;
  readonly loaded: LoadedPage;
  readonly title: string;
}

/** Renders an HTML file. Until the file has loaded, it shows the text from the tool call. */
export function HtmlFilePage({ file: { path, content, verb }, loaded, title, ...services }: HtmlFilePageProps) {
  const isWhole = content !== undefined && verb !== "Edited" && !looksTruncatedHtml(content);
  const html = loaded.html ?? (isWhole || loaded.failed ? content : undefined);
  if (html !== undefined) {
    const lacksAssets = loaded.failed && collectPageAssets(html, path).length > 0;
    return (
      <div className="flex size-full flex-col">
        {lacksAssets && <MissingAssetsNotice path={path} />}
        <HtmlPreviewFrame html={html} title={title} className="min-h-0 w-full flex-1" {...services} />
      </div>
    );
  }
  return loaded.failed ? <UnreadableFile path={path} /> : <LoadingPage />;
}

/** Explains why a page on the user's own computer has no styles and pictures here, although the bot has made them. */
function MissingAssetsNotice({ path }: { readonly path: string }) {
  return (
    <div className="flex flex-none items-center gap-3 border-b px-4 py-2 text-ink-secondary">
      <p role="status" className="min-w-0 flex-1">
        The pictures and styles of this page can't be shown here.
      </p>
      {canShowInFolder(path) && <Button onClick={() => void openTouchedFile(path)}>Show in folder</Button>}
    </div>
  );
}

export function LoadBar() {
  return <div className="portal-load absolute top-0 left-0 h-0.75 w-1/3 bg-(--portal-selection)" />;
}
