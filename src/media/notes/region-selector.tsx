import { type PointerEvent, useEffect, useReducer, useRef, useState } from "react";
import { noteAdderForOpenDraft } from "@/lib/attachments/add-note";
import { uploadImageAttachment } from "@/lib/attachments/image-attachment";
import { noteAttachment } from "@/lib/attachments/note";
import { translate } from "@/lib/language/translate";
import { showError } from "@/lib/notices/notices";
import { Spinner } from "@/ui";
import { LayerPortal, useLayer } from "@/ui/layer";
import { cropImageRegion, fittedImageRect, moveWithImage, type Region, regionBetween } from "./image-region";
import { NotePopover, useComment } from "./note-popover";

const REGION_MIN_PX = 8;

export interface RegionSelectorProps {
  readonly image: HTMLImageElement;
  readonly imageName: string;
  readonly onDone: () => void;
}

interface MarkedRegion {
  readonly region: Region;
  /** The area that the image covered when the region was marked. */
  readonly imageRect: Region;
}

type Selection =
  | { readonly step: "waiting" }
  | ({ readonly step: "dragging"; readonly start: { readonly x: number; readonly y: number } } & MarkedRegion)
  | ({ readonly step: "chosen" | "saving" } & MarkedRegion);

/** A full-page overlay in which the user drags out a region of an image and comments on it. */
export function RegionSelector({ image, imageName, onDone }: RegionSelectorProps) {
  const [selection, setSelection] = useState<Selection>({ step: "waiting" });
  const comment = useComment(`image ${imageName}`);
  const panel = useRef<HTMLDivElement>(null);
  useLayer({ panel, onClose: () => selection.step !== "saving" && onDone() });
  useRenderOnResize();

  const placeOnScreen = ({ region, imageRect }: MarkedRegion) =>
    moveWithImage(region, imageRect, fittedImageRect(image));

  function beginSelection(event: PointerEvent<HTMLElement>) {
    if (selection.step !== "waiting" || event.button !== 0) return;
    event.currentTarget.setPointerCapture(event.pointerId);
    const start = { x: event.clientX, y: event.clientY };
    const imageRect = fittedImageRect(image);
    setSelection({ step: "dragging", start, region: regionBetween(start, start, imageRect), imageRect });
  }
  function dragSelection({ clientX: x, clientY: y }: PointerEvent) {
    if (selection.step !== "dragging") return;
    setSelection({ ...selection, region: regionBetween(selection.start, { x, y }, selection.imageRect) });
  }
  function endSelection() {
    if (selection.step !== "dragging") return;
    const { region, imageRect } = selection;
    const isTooSmall = region.w < REGION_MIN_PX || region.h < REGION_MIN_PX;
    setSelection(isTooSmall ? { step: "waiting" } : { step: "chosen", region, imageRect });
  }
  async function save(written: string, marked: MarkedRegion) {
    setSelection({ ...marked, step: "saving" });
    const addNote = noteAdderForOpenDraft();
    try {
      const file = await cropImageRegion(image, placeOnScreen(marked), imageName);
      const snapshot = await uploadImageAttachment(file);
      if (!snapshot) throw new Error(translate("note.regionFailed"));
      addNote(
        noteAttachment({ comment: written, source: imageName, imagePath: snapshot.path, imageName: snapshot.name }),
      );
      comment.discard();
      onDone();
    } catch (error) {
      // A DOMException, such as for a cross-origin image, means nothing to the user: show a generic message.
      const isUserFacing = error instanceof Error && !(error instanceof DOMException);
      showError(isUserFacing ? error.message : translate("note.regionFailed"));
      setSelection({ ...marked, step: "chosen" });
    }
  }

  const region = selection.step === "waiting" ? undefined : placeOnScreen(selection);
  return (
    <LayerPortal>
      <div
        ref={panel}
        tabIndex={-1}
        role="dialog"
        aria-label={translate("note.region")}
        className="fixed inset-0 z-50 cursor-crosshair touch-none overflow-hidden outline-none"
        onPointerDown={beginSelection}
        onPointerMove={dragSelection}
        onPointerUp={endSelection}
        onPointerCancel={() => selection.step === "dragging" && setSelection({ step: "waiting" })}
      >
        {region ? (
          <div
            className="absolute grid place-items-center border border-accent-border bg-accent/10 shadow-[0_0_0_200vmax_var(--color-scrim)]"
            style={{ left: region.x, top: region.y, width: region.w, height: region.h }}
          >
            {selection.step === "saving" && <Spinner />}
          </div>
        ) : (
          <p className="absolute top-16 left-1/2 w-max max-w-[calc(100vw-1rem)] -translate-x-1/2 rounded-md bg-card px-3 py-1.5 shadow-md">
            {translate("note.regionHint")}
          </p>
        )}
      </div>
      {selection.step === "chosen" && region && (
        <NotePopover
          x={region.x}
          y={region.y + region.h + 10}
          comment={comment}
          onSave={(written) => void save(written, selection)}
          onCancel={onDone}
        />
      )}
    </LayerPortal>
  );
}

/** Renders again when the window is resized. A phone's keyboard makes the window, and so the image, smaller. */
function useRenderOnResize(): void {
  const [, render] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    window.addEventListener("resize", render);
    return () => window.removeEventListener("resize", render);
  }, []);
}
