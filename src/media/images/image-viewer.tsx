import { ChevronLeft, ChevronRight, Download, ExternalLink, ImageOff, MessageSquareDashed, X } from "lucide-react";
import { type ReactNode, Suspense, useEffect, useEffectEvent, useState } from "react";
import { canAddNotes } from "@/lib/attachments/add-note";
import { downloadFileName } from "@/lib/files/download-name";
import { saveFromAddress } from "@/lib/files/save-file";
import { translate } from "@/lib/language/translate";
import { lazy } from "@/lib/language/use-language";
import { openLink } from "@/lib/links/open-link";
import { Button, IconButton, Skeleton } from "@/ui";
import { classNames } from "@/ui/class-names";
import { ModalLayer } from "@/ui/modal-layer";
import type { ImageRef } from "./image-ref";
import { type Picture, usePicture } from "./use-picture";

const RegionSelector = lazy(async () => ({ default: (await import("../notes/region-selector")).RegionSelector }));

export interface ImageViewerProps {
  /** The image shown first. */
  readonly image: ImageRef;
  /** All images that the user can step through, including `image`. */
  readonly images?: readonly ImageRef[];
  readonly onClose: () => void;
}

/** A modal for viewing images, downloading them and commenting on a region. */
export function ImageViewer({ image: first, images = [first], onClose }: ImageViewerProps) {
  const [index, setIndex] = useState(() => Math.max(0, images.indexOf(first)));
  const [isAnnotating, setAnnotating] = useState(false);
  const image = images[index] ?? first;
  const picture = usePicture(image.src);
  const hasSeveral = images.length > 1;

  const showNeighbour = (by: number) => setIndex((index + by + images.length) % images.length);
  useArrowKeys(hasSeveral && !isAnnotating, showNeighbour);
  return (
    <ModalLayer
      role="dialog"
      aria-modal="true"
      aria-label={translate("attach.previewAria", { name: image.name })}
      onClose={onClose}
      backdropClassName="items-center justify-center p-6 max-md:p-0"
      className={classNames(
        "flex h-full max-h-225 w-full max-w-300 flex-col overflow-hidden rounded-xl bg-card shadow-lg",
        "transition-[opacity,scale] duration-fold max-md:max-h-none max-md:rounded-none max-md:pt-[env(safe-area-inset-top)] starting:scale-98 starting:opacity-0",
      )}
    >
      <header className="flex h-13.5 flex-none items-center gap-1 pr-3 pl-4 max-md:pr-1">
        <div className="min-w-0 flex-1">
          <h2 className="truncate font-semibold">{image.name}</h2>
          <p className="truncate text-ink-secondary text-sm">
            {hasSeveral
              ? translate("attach.position", { index: index + 1, count: images.length })
              : translate("attach.imagePreview")}
          </p>
        </div>
        <Actions image={image} picture={picture} onAnnotate={() => setAnnotating(true)} />
        <IconButton icon={<X />} label={translate("attach.close")} onClick={onClose} />
      </header>
      <div className="relative min-h-0 flex-1 bg-inset">
        <FullImage name={image.name} picture={picture} />
        {hasSeveral && (
          <>
            <StepButton icon={<ChevronLeft />} label={translate("attach.previous")} onClick={() => showNeighbour(-1)} />
            <StepButton
              icon={<ChevronRight />}
              label={translate("attach.next")}
              onClick={() => showNeighbour(1)}
              isNext
            />
          </>
        )}
      </div>
      {isAnnotating && picture.element && (
        <Suspense>
          <RegionSelector image={picture.element} imageName={image.name} onDone={() => setAnnotating(false)} />
        </Suspense>
      )}
    </ModalLayer>
  );
}

interface ActionsProps {
  readonly image: ImageRef;
  readonly picture: Picture;
  readonly onAnnotate: () => void;
}

function Actions({ image: { name, saveName, openUrl }, picture: { src, type, element }, onAnnotate }: ActionsProps) {
  return (
    <>
      {element && canAddNotes() && (
        <IconButton icon={<MessageSquareDashed />} label={translate("note.region")} onClick={onAnnotate} />
      )}
      {openUrl && (
        <IconButton
          icon={<ExternalLink />}
          label={translate("attach.openOriginalAria", { name })}
          hint={translate("attach.openOriginal")}
          onClick={() => openLink(openUrl)}
        />
      )}
      {saveName !== undefined && (
        <IconButton
          icon={<Download />}
          label={translate("attach.downloadAria", { name })}
          hint={translate("attach.download")}
          disabled={!src}
          onClick={() => src && saveFromAddress(src, downloadFileName({ name: saveName, mime: type }))}
        />
      )}
    </>
  );
}

function FullImage({ name, picture }: { readonly name: string; readonly picture: Picture }) {
  if (picture.state === "failed") {
    return (
      <Notice role="alert">
        <ImageOff className="size-6 text-ink-tertiary" />
        This image could not be loaded.
        <Button onClick={picture.retry}>{translate("chat.retry")}</Button>
      </Notice>
    );
  }
  return (
    <>
      {picture.state === "loading" && (
        <>
          <Skeleton className="absolute inset-0 rounded-none" />
          <Notice role="status">Loading image…</Notice>
        </>
      )}
      {picture.src && (
        <div className="absolute inset-0 flex items-center justify-center md:inset-4">
          <img
            key={picture.key}
            src={picture.src}
            alt={name}
            referrerPolicy="no-referrer"
            {...picture.events}
            className={classNames(
              "checkerboard max-h-full max-w-full transition-opacity duration-fold",
              picture.state === "loading" && "opacity-0",
            )}
          />
        </div>
      )}
    </>
  );
}

function Notice({ role, children }: { readonly role: "alert" | "status"; readonly children: ReactNode }) {
  return (
    <div role={role} className="absolute inset-0 flex flex-col items-center justify-center gap-3 text-ink-secondary">
      {children}
    </div>
  );
}

interface StepButtonProps {
  readonly icon: ReactNode;
  readonly label: string;
  readonly onClick: () => void;
  readonly isNext?: boolean;
}

/** A previous or next button: beside the image, or below it on narrow screens. */
function StepButton({ icon, label, onClick, isNext = false }: StepButtonProps) {
  return (
    <span
      className={classNames(
        "absolute top-1/2 -translate-y-1/2 rounded-sm bg-card shadow-md max-md:top-auto max-md:bottom-4 max-md:translate-y-0",
        isNext ? "right-3" : "left-3",
      )}
    >
      <IconButton icon={icon} label={label} size="large" onClick={onClick} />
    </span>
  );
}

/** Listens on the window, because the focused control may unmount when the image changes. */
function useArrowKeys(isOn: boolean, step: (by: number) => void): void {
  const handleKeyDown = useEffectEvent((event: KeyboardEvent) => {
    const by = { ArrowLeft: -1, ArrowRight: 1 }[event.key];
    if (by === undefined || event.ctrlKey || event.altKey || event.metaKey) return;
    event.preventDefault();
    event.stopPropagation();
    step(by);
  });
  useEffect(() => {
    if (!isOn) return undefined;
    const listen = (event: KeyboardEvent) => handleKeyDown(event);
    window.addEventListener("keydown", listen, true);
    return () => window.removeEventListener("keydown", listen, true);
  }, [isOn]);
}
