import { Clapperboard, X } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import type { MessageRef } from "@/lib/attachments/message-file";
import { translate } from "@/lib/language/translate";
import { IconButton, Spinner } from "@/ui";
import { type MessageFile, SavedFileChip } from "../files/saved-file-chip";
import { fetchMessageVideo } from "./fetch-message-video";

export interface MessageVideoProps {
  readonly file: MessageFile;
  readonly message: MessageRef;
}

type Preview =
  | { readonly state: "idle" | "loading" }
  | { readonly state: "ready"; readonly src: string }
  | { readonly state: "failed"; readonly reason: string };

/** A video that a message refers to. It is fetched only when the user clicks it. */
export function MessageVideo({ file, message }: MessageVideoProps) {
  const { path, name } = file;
  const [preview, setPreview] = useState<Preview>({ state: "idle" });
  const request = useRef<AbortController>(undefined);
  const loadButton = useRef<HTMLButtonElement>(null);
  useEffect(() => () => request.current?.abort(), []);
  useEffect(() => (preview.state === "ready" ? () => URL.revokeObjectURL(preview.src) : undefined), [preview]);

  async function load(): Promise<void> {
    if (preview.state === "loading") return;
    request.current = new AbortController();
    const { signal } = request.current;
    setPreview({ state: "loading" });
    try {
      const video = await fetchMessageVideo(path, message, signal);
      if (!signal.aborted) setPreview({ state: "ready", src: URL.createObjectURL(video) });
    } catch (error) {
      const reason = error instanceof Error ? error.message : translate("attach.videoUnavailable");
      if (!signal.aborted) setPreview({ state: "failed", reason });
    }
  }
  function close(): void {
    request.current?.abort();
    setPreview({ state: "idle" });
    requestAnimationFrame(() => loadButton.current?.focus());
  }

  return (
    <div data-playing={preview.state === "loading" || undefined} className="flex min-w-0 flex-col gap-1">
      <div className="relative aspect-video overflow-hidden rounded-lg bg-inset">
        {preview.state === "ready" ? (
          // biome-ignore lint/a11y/useMediaCaption: a bot's video has no captions
          <video
            ref={focusVideo}
            src={preview.src}
            controls
            playsInline
            aria-label={name}
            onError={() => setPreview({ state: "failed", reason: translate("attach.videoUnavailable") })}
            className="size-full"
          />
        ) : (
          <button
            ref={loadButton}
            type="button"
            data-load-video
            disabled={preview.state === "loading"}
            aria-label={translate("attach.previewVideo", { name })}
            onClick={() => void load()}
            className="flex size-full flex-col items-center justify-center gap-1 p-3 -outline-offset-2 transition-colors enabled:hover:bg-raised"
          >
            {preview.state === "loading" ? <Spinner /> : <Clapperboard className="size-5 text-ink-tertiary" />}
            <span className="font-medium">{translate(LOAD_TEXTS[preview.state])}</span>
            {preview.state === "failed" ? (
              <span role="alert" className="text-danger text-sm">
                {preview.reason}
              </span>
            ) : (
              <span className="text-ink-secondary text-sm">{translate("attach.videoHint")}</span>
            )}
          </button>
        )}
        {preview.state !== "idle" && (
          <span className="absolute top-2 right-2 rounded-sm bg-card shadow-md">
            <IconButton icon={<X />} label={translate("attach.closeVideo")} onClick={close} />
          </span>
        )}
      </div>
      <SavedFileChip file={file} message={message} />
    </div>
  );
}

const LOAD_TEXTS = { idle: "attach.loadVideo", loading: "attach.videoLoading", failed: "chat.retry" } as const;

function focusVideo(video: HTMLVideoElement | null): void {
  video?.focus();
}
