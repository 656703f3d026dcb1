import { ChevronLeft, ChevronRight, Download, ExternalLink, ImageOff, MessageSquareDashed, X } from "lucide-react";
import { type ReactNode, useEffect, useEffectEvent, useState } from "react";
import { downloadFileName } from "@/lib/files/download-name";
import { saveFromAddress } from "@/lib/files/save-file";
import { forgetAvatarImage, useAvatarImage } from "@/lib/images/avatar-image";
import { translate } from "@/lib/language/translate";
import { openLink } from "@/lib/links/open-link";
import { Button, IconButton, Skeleton } from "@/ui";
import { classNames } from "@/ui/class-names";
import { ModalLayer } from "@/ui/modal-layer";
import { RegionSelector } from "../notes/RegionSelector";
import type { ImageRef } from "./image-ref";

export interface ImageViewerProps {
  /** At least one. */
  readonly images: readonly ImageRef[];
  /** The place of the one that is shown first. */
  readonly start?: number;
  readonly onClose: () => void;
}

/** Shows pictures in full over the page: to look at, to save, and to comment on a part of them. */
export function ImageViewer({ images, start = 0, onClose }: ImageViewerProps) {
  const [index, setIndex] = useState(start);
  const [attempt, setAttempt] = useState(0);
  const [shown, setShown] = useState<Shown>({ key: "", image: "loading" });
  const [isAnnotating, setAnnotating] = useState(false);
  const [problem, setProblem] = useState("");
  const image = images[index] ?? images[0];
  const { src, type, error } = useAvatarImage(image?.src ?? "");

  const step = (by: number) => {
    setProblem("");
    setIndex((index + by + images.length) % images.length);
  };
  useArrowKeys(images.length > 1 && !isAnnotating, step);
  if (!image) return null;

  const { name, path, openUrl } = image;
  const key = `${attempt} ${index}`;
  const element = shown.key === key ? shown.image : "loading";
  const isFailed = error !== undefined || element === "failed";
  const retry = () => {
    forgetAvatarImage(image.src);
    setAttempt(attempt + 1);
  };
  return (
    <ModalLayer
      role="dialog"
      aria-modal="true"
      aria-label={translate("attach.previewAria", { name })}
      onClose={onClose}
      backdropClassName="items-center justify-center p-6 max-md:p-0"
      className={classNames(
        "flex h-full max-h-225 w-full max-w-300 flex-col overflow-hidden rounded-xl bg-card shadow-lg",
        "transition-[opacity,scale] duration-fold max-md:max-h-none max-md:rounded-none starting:scale-98 starting:opacity-0",
      )}
    >
      <header className="flex h-13.5 flex-none items-center gap-1 pr-3 pl-4 max-md:pr-1">
        <div className="min-w-0 flex-1">
          <h2 className="truncate font-semibold">{name}</h2>
          <p className="truncate text-ink-secondary text-sm">
            {images.length > 1
              ? translate("attach.position", { index: index + 1, count: images.length })
              : translate("attach.imagePreview")}
          </p>
        </div>
        {element instanceof HTMLImageElement && (
          <IconButton
            icon={<MessageSquareDashed />}
            label={translate("note.region")}
            onClick={() => {
              setProblem("");
              setAnnotating(true);
            }}
          />
        )}
        {openUrl && (
          <IconButton
            icon={<ExternalLink />}
            label={translate("attach.openOriginalAria", { name })}
            hint={translate("attach.openOriginal")}
            onClick={() => openLink(openUrl)}
          />
        )}
        {path !== undefined && (
          <IconButton
            icon={<Download />}
            label={translate("attach.downloadAria", { name })}
            hint={translate("attach.download")}
            disabled={!src}
            onClick={() => src && saveFromAddress(src, downloadFileName({ name, path, mime: type }))}
          />
        )}
        <IconButton icon={<X />} label={translate("attach.close")} onClick={onClose} />
      </header>
      <div className="relative min-h-0 flex-1 bg-inset">
        {isFailed ? (
          <Notice icon={<ImageOff className="size-6 text-ink-tertiary" />} role="alert">
            This image could not be loaded.
            <Button onClick={retry}>{translate("chat.retry")}</Button>
          </Notice>
        ) : (
          <>
            {element === "loading" && (
              <>
                <Skeleton className="absolute inset-0 rounded-none" />
                <Notice role="status">Loading image…</Notice>
              </>
            )}
            {src && (
              <div className="absolute inset-0 flex items-center justify-center">
                <img
                  key={key}
                  src={src}
                  alt={name}
                  referrerPolicy="no-referrer"
                  onLoad={({ currentTarget }) => setShown({ key, image: currentTarget })}
                  onError={() => setShown({ key, image: "failed" })}
                  className={classNames(
                    "max-h-full max-w-full transition-opacity duration-fold",
                    element === "loading" && "opacity-0",
                  )}
                />
              </div>
            )}
          </>
        )}
        {images.length > 1 && (
          <>
            <StepButton icon={<ChevronLeft />} label={translate("attach.previous")} onClick={() => step(-1)} />
            <StepButton icon={<ChevronRight />} label={translate("attach.next")} onClick={() => step(1)} isNext />
          </>
        )}
        {problem && (
          <p
            role="alert"
            className="absolute inset-x-0 bottom-4 mx-auto w-fit max-w-[90%] rounded-md bg-danger-tint px-3 py-2 shadow-md"
          >
            {problem}
          </p>
        )}
      </div>
      {isAnnotating && element instanceof HTMLImageElement && (
        <RegionSelector image={element} imageName={name} onDone={() => setAnnotating(false)} onError={setProblem} />
      )}
    </ModalLayer>
  );
}

/** What has become of the image element with this key. */
interface Shown {
  readonly key: string;
  readonly image: "loading" | "failed" | HTMLImageElement;
}

function Notice({ icon, role, children }: { icon?: ReactNode; role: "alert" | "status"; children: ReactNode }) {
  return (
    <div role={role} className="absolute inset-0 flex flex-col items-center justify-center gap-3 text-ink-secondary">
      {icon}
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

function StepButton({ icon, label, onClick, isNext = false }: StepButtonProps) {
  return (
    <span
      className={classNames(
        "absolute top-1/2 -translate-y-1/2 rounded-sm bg-card shadow-md",
        isNext ? "right-3" : "left-3",
      )}
    >
      <IconButton icon={icon} label={label} size="large" onClick={onClick} />
    </span>
  );
}

/** For the whole page: the control that had focus may have gone with the picture before. */
function useArrowKeys(isOn: boolean, step: (by: number) => void): void {
  const answer = useEffectEvent((event: KeyboardEvent) => {
    const by = { ArrowLeft: -1, ArrowRight: 1 }[event.key];
    if (by === undefined || event.ctrlKey || event.altKey || event.metaKey) return;
    event.preventDefault();
    event.stopPropagation();
    step(by);
  });
  useEffect(() => {
    if (!isOn) return undefined;
    const listen = (event: KeyboardEvent) => answer(event);
    window.addEventListener("keydown", listen, true);
    return () => window.removeEventListener("keydown", listen, true);
  }, [isOn]);
}
