import { ImageOff, Maximize2 } from "lucide-react";
import { useRef } from "react";
import { translate } from "@/lib/language/translate";
import { Chip, Skeleton } from "@/ui";
import { classNames } from "@/ui/class-names";
import { exclusiveClick } from "@/ui/exclusive-click";
import { useNearViewport } from "@/ui/use-near-viewport";
import type { ImageRef } from "./image-ref";
import { usePicture } from "./use-picture";

export interface MessageImageProps {
  readonly image: ImageRef;
  readonly onPreview: () => void;
  /** Loads immediately instead of near the viewport. */
  readonly eager?: boolean;
  /** Shows the whole image, for charts, whose labels are at the edges. Otherwise, it fills the tile and is cropped. */
  readonly isWhole?: boolean;
  readonly className?: string;
}

/** A thumbnail that opens its image. It can be placed inside a paragraph or a link. */
export function MessageImage({
  image: { src, name },
  onPreview,
  eager = false,
  isWhole = false,
  className,
}: MessageImageProps) {
  const tile = useRef<HTMLSpanElement>(null);
  const isWanted = useNearViewport(tile) || eager;
  const picture = usePicture(isWanted ? src : "");
  const { naturalWidth = 0, naturalHeight = 0 } = picture.element ?? {};
  const isWiderThanTile = naturalWidth * 3 > naturalHeight * 4;
  return (
    <span
      ref={tile}
      className={classNames("relative block aspect-4/3 w-full overflow-hidden rounded-lg bg-inset", className)}
    >
      {picture.state === "failed" ? (
        <span
          role="alert"
          title={picture.error}
          className="absolute inset-0 flex flex-col items-center justify-center gap-2 text-base text-ink-secondary"
        >
          <ImageOff className="size-5 text-ink-tertiary" />
          Image unavailable
          <Chip outlined aria-label={translate("attach.retryAria", { name })} onClick={exclusiveClick(picture.retry)}>
            {translate("chat.retry")}
          </Chip>
        </span>
      ) : (
        <button
          type="button"
          disabled={picture.state === "loading"}
          aria-label={translate("attach.previewImageAria", { name })}
          title={translate("attach.previewAria", { name })}
          onClick={exclusiveClick(onPreview)}
          className="group block size-full -outline-offset-2"
        >
          {picture.src && (
            <img
              key={picture.key}
              src={picture.src}
              alt=""
              draggable={false}
              referrerPolicy="no-referrer"
              {...picture.events}
              className={classNames(
                "checkerboard transition-opacity duration-fold",
                isWhole ? `absolute inset-0 m-auto ${isWiderThanTile ? "w-full" : "h-full"}` : "size-full object-cover",
                picture.state === "loading" && "opacity-0",
              )}
            />
          )}
          <span className="absolute top-2 right-2 grid size-6 place-items-center rounded-sm bg-card text-ink opacity-0 shadow-md transition-opacity group-hover:opacity-100 group-focus-visible:opacity-100 group-disabled:hidden">
            <Maximize2 className="size-3.5" />
          </span>
        </button>
      )}
      {picture.state === "loading" && (
        <span role="status" aria-label={`Loading ${name}`}>
          <Skeleton className="absolute inset-0 rounded-none" />
        </span>
      )}
    </span>
  );
}
