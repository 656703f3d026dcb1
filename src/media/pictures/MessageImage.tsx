import { ImageOff, Maximize2 } from "lucide-react";
import { type MouseEvent, useRef, useState } from "react";
import { forgetAvatarImage, useAvatarImage } from "@/lib/images/avatar-image";
import { translate } from "@/lib/language/translate";
import { Chip, Skeleton } from "@/ui";
import { classNames } from "@/ui/class-names";
import { useNearViewport } from "../use-near-viewport";
import type { ImageRef } from "./image-ref";

export interface MessageImageProps {
  readonly image: ImageRef;
  readonly onPreview: () => void;
  /** Loads at once, and not only when it comes near. */
  readonly eager?: boolean;
  readonly className?: string;
}

/** A picture of a message as a tile, which opens it. It may stand in a line of text, and in a link. */
export function MessageImage({ image, onPreview, eager = false, className }: MessageImageProps) {
  const tile = useRef<HTMLSpanElement>(null);
  const isWanted = useNearViewport(tile) || eager;
  const [attempt, setAttempt] = useState(0);
  const retry = () => {
    forgetAvatarImage(image.src);
    setAttempt(attempt + 1);
  };
  return (
    <span
      ref={tile}
      className={classNames("relative block aspect-4/3 w-full overflow-hidden rounded-lg bg-inset", className)}
    >
      {isWanted ? (
        <Picture key={`${attempt} ${image.src}`} image={image} onPreview={onPreview} onRetry={retry} />
      ) : (
        <Loading name={image.name} />
      )}
    </span>
  );
}

interface PictureProps {
  readonly image: ImageRef;
  readonly onPreview: () => void;
  readonly onRetry: () => void;
}

function Picture({ image: { src: address, name }, onPreview, onRetry }: PictureProps) {
  const { src, error } = useAvatarImage(address);
  const [state, setState] = useState<"loading" | "ready" | "failed">("loading");
  /** The tile may stand in a link, which must not be followed then. */
  const only = (act: () => void) => (event: MouseEvent) => {
    event.preventDefault();
    event.stopPropagation();
    act();
  };
  if (error !== undefined || state === "failed") {
    return (
      <span
        role="alert"
        title={error}
        className="absolute inset-0 flex flex-col items-center justify-center gap-2 text-base text-ink-secondary"
      >
        <ImageOff className="size-5 text-ink-tertiary" />
        Image unavailable
        <Chip outlined aria-label={translate("attach.retryAria", { name })} onClick={only(onRetry)}>
          {translate("chat.retry")}
        </Chip>
      </span>
    );
  }
  return (
    <>
      <button
        type="button"
        disabled={state !== "ready"}
        aria-label={translate("attach.previewImageAria", { name })}
        title={translate("attach.previewAria", { name })}
        onClick={only(onPreview)}
        className="group block size-full -outline-offset-2"
      >
        {src && (
          <img
            src={src}
            alt=""
            draggable={false}
            referrerPolicy="no-referrer"
            onLoad={() => setState("ready")}
            onError={() => setState("failed")}
            className={classNames(
              "size-full object-cover transition-opacity duration-fold",
              state === "loading" && "opacity-0",
            )}
          />
        )}
        <span className="absolute top-2 right-2 grid size-6 place-items-center rounded-sm bg-card text-ink opacity-0 shadow-md transition-opacity group-hover:opacity-100 group-focus-visible:opacity-100 group-disabled:hidden">
          <Maximize2 className="size-3.5" />
        </span>
      </button>
      {state === "loading" && <Loading name={name} />}
    </>
  );
}

function Loading({ name }: { readonly name: string }) {
  return (
    <span role="status" aria-label={`Loading ${name}`}>
      <Skeleton className="absolute inset-0 rounded-none" />
    </span>
  );
}
