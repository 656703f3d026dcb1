import { IDE_MEDIA_PREFIX } from "@shared/code-remote/records";
import { useCallback, useState } from "react";
import { checkSvg } from "@/lib/images/check-svg";
import { useLoading } from "@/lib/loading/use-loading";
import { Button, Skeleton } from "@/ui";
import { classNames } from "@/ui/class-names";
import { readIdeMedia } from "../relay";
import { mediaDataUrl } from "../viewer/media-data";
import type { IdeViewerTarget } from "../viewer/viewer-target";

interface IdeMediaImageProps {
  /** An https address, or a file that the computer has made available. */
  readonly src: string;
  readonly alt?: string;
  readonly onOpen: (target: IdeViewerTarget) => void;
  /** Square, for a grid. */
  readonly isCompact?: boolean;
}

/**
 * An image in a chat. An external image is requested only when the user asks for it. Otherwise, a misled agent could
 * leak what it has read through the URL of an image.
 */
export function IdeMediaImage(props: IdeMediaImageProps) {
  const { src, isCompact } = props;
  const [allowedSrc, setAllowedSrc] = useState<string>();
  if (src.startsWith(IDE_MEDIA_PREFIX) || src === allowedSrc) return <LoadedImage {...props} />;
  return (
    <span
      className={classNames(
        "flex flex-col items-center justify-center gap-2 rounded-lg bg-inset p-3 text-center text-ink-secondary text-sm",
        isCompact && "min-h-full",
      )}
    >
      External image hidden for privacy
      <Button onClick={() => setAllowedSrc(src)}>Load image</Button>
    </span>
  );
}

function LoadedImage({ src, alt = "", onOpen, isCompact = false }: IdeMediaImageProps) {
  const address = useImageAddress(src);
  const [broken, setBroken] = useState<string>();
  const size = isCompact ? "aspect-square w-full" : "h-48 w-full";
  if (address === null || (address !== undefined && broken === address)) {
    return (
      <span
        className={classNames(
          "grid place-items-center rounded-lg bg-raised p-3 text-center text-ink-secondary text-sm",
          size,
        )}
      >
        Image unavailable
      </span>
    );
  }
  if (address === undefined) return <Skeleton className={classNames("rounded-lg!", size)} />;

  const name = alt || "Image";
  const target: IdeViewerTarget = src.startsWith(IDE_MEDIA_PREFIX)
    ? { kind: "media", ref: { id: src.slice(IDE_MEDIA_PREFIX.length), mime: "image/png", name } }
    : { kind: "url", url: src, name };
  return (
    <button
      type="button"
      aria-label={alt ? `Open ${alt}` : "Open image"}
      className="block w-fit max-w-full overflow-hidden rounded-lg"
      onClick={() => onOpen(target)}
    >
      <img
        src={address}
        alt=""
        referrerPolicy="no-referrer"
        className={classNames("checkerboard", isCompact ? "aspect-square w-full object-cover" : "max-h-72 max-w-full")}
        onError={() => setBroken(address)}
      />
    </button>
  );
}

/** Undefined while the image is fetched from the computer, null if that failed. */
function useImageAddress(src: string): string | null | undefined {
  const isOnComputer = src.startsWith(IDE_MEDIA_PREFIX);
  const load = useCallback(async () => {
    const response = await readIdeMedia(src.slice(IDE_MEDIA_PREFIX.length));
    if (!response.ok) return null;
    const url = mediaDataUrl(response);
    await checkSvg(url);
    return url;
  }, [src]);
  const { loaded } = useLoading(load, { isEnabled: isOnComputer });
  if (!isOnComputer) return src;
  return loaded.status === "failed" ? null : loaded.value;
}

interface ImageGridProps {
  readonly sources: readonly string[];
  readonly onOpen: (target: IdeViewerTarget) => void;
  readonly className?: string;
}

export function ImageGrid({ sources, onOpen, className }: ImageGridProps) {
  return (
    <div className={classNames("grid gap-2", sources.length > 1 && "grid-cols-2", className)}>
      {sources.map((src) => (
        <IdeMediaImage key={src} src={src} onOpen={onOpen} isCompact />
      ))}
    </div>
  );
}
