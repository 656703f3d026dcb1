import { Check, Copy, RotateCw, X } from "lucide-react";
import { type ReactNode, Suspense, useCallback, useMemo, useState } from "react";
import { CodeFilePreview, MarkdownFilePreview } from "@/computer";
import { useLoading } from "@/lib/loading/use-loading";
import { Button, IconButton, SegmentedControl, Spinner, useCopy } from "@/ui";
import { HtmlPreviewFrame } from "@/ui/html-preview-frame";
import { ModalLayer } from "@/ui/modal-layer";
import { type IdeMediaFile, readIdeMedia } from "../relay";
import { base64ToText, mediaDataUrl } from "./media-data";
import type { IdeViewerTarget } from "./viewer-target";
import { ZoomableImage } from "./zoomable-image";

const COPIED_MS = 1500;

interface IdeFileViewerProps {
  readonly target: IdeViewerTarget;
  readonly onClose: () => void;
}

/**
 * A file, page or image over the whole screen. Use a new React key for each target, because the component's state
 * belongs to one target.
 */
export function IdeFileViewer({ target, onClose }: IdeFileViewerProps) {
  const { file, error, retry } = useMediaFile(target);
  const [isImageBroken, setImageBroken] = useState(false);
  const [isCodeChosen, setCodeChosen] = useState(false);
  const [reloads, setReloads] = useState(0);
  const { isCopied, copy } = useCopy(COPIED_MS);

  const name = file?.name || (target.kind === "media" ? target.ref.name : target.name);
  const image = target.kind === "url" ? target.url : file?.mime.startsWith("image/") ? mediaDataUrl(file) : undefined;
  const text = useMemo(() => (file && !file.mime.startsWith("image/") ? base64ToText(file.data) : undefined), [file]);
  const formatted = text === undefined ? undefined : FORMATTED[file?.mime ?? ""];
  const isCode = text !== undefined && (isCodeChosen || !formatted);
  const problem = isImageBroken ? "This image can't be shown. It may be damaged." : error;

  let body: ReactNode;
  if (problem) {
    body = (
      <Centered>
        <p role="alert" className="wrap-anywhere max-w-80 text-balance">
          {problem}
        </p>
        {retry && <Button onClick={retry}>Try again</Button>}
      </Centered>
    );
  } else if (image !== undefined) {
    body = <ZoomableImage src={image} alt={name} onError={() => setImageBroken(true)} />;
  } else if (text === undefined) {
    body = <Waiting label={target.kind === "pending" ? target.label : "Getting it from your computer…"} />;
  } else if (isCode) {
    body = <CodeFilePreview text={text.replace(/\r?\n$/, "")} />;
  } else if (formatted?.view === "Page") {
    body = <HtmlPreviewFrame key={reloads} isOpenedByUser html={text} title={name} />;
  } else {
    body = <MarkdownFilePreview text={text} loadImage={target.kind === "media" ? target.loadImage : undefined} />;
  }

  const kind = image !== undefined ? "Image" : text !== undefined && (formatted?.kind ?? "Code / text");
  return (
    <ModalLayer
      role="dialog"
      aria-modal="true"
      aria-label={name}
      onClose={onClose}
      className="flex size-full min-w-0 flex-col bg-app transition-[opacity,translate] duration-sheet starting:translate-y-6 starting:opacity-0"
    >
      <header className="flex flex-none items-center gap-1 border-b px-2 pt-[max(env(safe-area-inset-top),0.375rem)] pb-1.5">
        <IconButton icon={<X />} label="Close" className="rounded-full!" onClick={onClose} />
        <div className="min-w-0 flex-1">
          <h1 className="truncate font-semibold text-lg/5">{name}</h1>
          <p className="truncate text-ink-secondary text-sm">
            {problem ? "Couldn't open it" : kind ? `${kind} · from your computer` : "From your computer"}
          </p>
        </div>
        {formatted?.view === "Page" && !isCode && (
          <IconButton icon={<RotateCw />} label="Reload page" onClick={() => setReloads(reloads + 1)} />
        )}
        {isCode && <IconButton icon={isCopied ? <Check /> : <Copy />} label="Copy" onClick={() => void copy(text)} />}
        {formatted && (
          <SegmentedControl
            label="View"
            options={[
              { value: "formatted", label: formatted.view },
              { value: "code", label: "Code" },
            ]}
            value={isCode ? "code" : "formatted"}
            onChange={(view) => setCodeChosen(view === "code")}
          />
        )}
      </header>
      <div className="min-h-0 flex-1">
        <Suspense fallback={<Waiting />}>{body}</Suspense>
      </div>
    </ModalLayer>
  );
}

/** The file types that have a formatted view besides their source code. */
const FORMATTED: Readonly<Record<string, { readonly kind: string; readonly view: "Page" | "Read" }>> = {
  "text/html": { kind: "Web page", view: "Page" },
  "text/markdown": { kind: "Document", view: "Read" },
};

function Waiting({ label }: { readonly label?: string }) {
  return (
    <Centered>
      <Spinner className="size-6" />
      {label && (
        <>
          <p role="status">{label}</p>
          <p className="text-ink-secondary text-sm">You can close this and keep chatting.</p>
        </>
      )}
    </Centered>
  );
}

function Centered({ children }: { readonly children: ReactNode }) {
  return <div className="flex size-full flex-col items-center justify-center gap-3 p-6 text-center">{children}</div>;
}

interface MediaState {
  readonly file?: IdeMediaFile;
  readonly error?: string;
  readonly retry?: () => void;
}

function useMediaFile(target: IdeViewerTarget): MediaState {
  const mediaId = target.kind === "media" ? target.ref.id : undefined;
  const load = useCallback(async () => {
    const response = await readIdeMedia(mediaId ?? "");
    if (!response.ok) throw new Error(response.message);
    return response;
  }, [mediaId]);
  const { loaded, reload } = useLoading(load, { isEnabled: mediaId !== undefined });
  if (target.kind === "problem") return { error: target.message, retry: target.retry };
  if (loaded.status !== "failed") return { file: loaded.value };
  const retry = target.kind === "media" ? target.retry : undefined;
  return { error: loaded.reason, retry: retry ?? (() => void reload()) };
}
