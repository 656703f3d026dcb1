import { type PointerEvent, useRef, useState } from "react";
import { noteAdderForOpenDraft } from "@/lib/attachments/add-note";
import { uploadImageAttachment } from "@/lib/attachments/image-attachment";
import { noteAttachment } from "@/lib/attachments/note";
import { translate } from "@/lib/language/translate";
import { showError } from "@/lib/notices/notices";
import { Spinner } from "@/ui";
import { LayerPortal, useLayer } from "@/ui/layer";
import { cropImageRegion, fittedImageRect, type Region, regionBetween } from "./image-region";
import { NotePopover, useComment } from "./note-popover";

const REGION_MIN_PX = 8;

export interface RegionSelectorProps {
  readonly image: HTMLImageElement;
  readonly imageName: string;
  readonly onDone: () => void;
}

type Selection =
  | { readonly step: "waiting" }
  | { readonly step: "dragging"; readonly start: { readonly x: number; readonly y: number }; readonly region: Region }
  | { readonly step: "chosen" | "saving"; readonly region: Region };

/** A full-page overlay in which the user drags out a region of an image and comments on it. */
export function RegionSelector({ image, imageName, onDone }: RegionSelectorProps) {
  const [selection, setSelection] = useState<Selection>({ step: "waiting" });
  const comment = useComment(`image ${imageName}`);
  const panel = useRef<HTMLDivElement>(null);
  useLayer({ panel, onClose: () => selection.step !== "saving" && onDone() });

  function beginSelection(event: PointerEvent<HTMLElement>) {
    if (selection.step !== "waiting" || event.button !== 0) return;
    event.currentTarget.setPointerCapture(event.pointerId);
    const start = { x: event.clientX, y: event.clientY };
    setSelection({ step: "dragging", start, region: regionBetween(start, start, fittedImageRect(image)) });
  }
  function dragSelection({ clientX: x, clientY: y }: PointerEvent) {
    if (selection.step !== "dragging") return;
    setSelection({ ...selection, region: regionBetween(selection.start, { x, y }, fittedImageRect(image)) });
  }
  function endSelection() {
    if (selection.step !== "dragging") return;
    const { region } = selection;
    setSelection(
      region.w < REGION_MIN_PX || region.h < REGION_MIN_PX ? { step: "waiting" } : { step: "chosen", region },
    );
  }
  async function save(written: string, region: Region) {
    setSelection({ step: "saving", region });
    const addNote = noteAdderForOpenDraft();
    try {
      const snapshot = await uploadImageAttachment(await cropImageRegion(image, region, imageName));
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
      setSelection({ step: "chosen", region });
    }
  }

  const region = selection.step === "waiting" ? undefined : selection.region;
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
      {selection.step === "chosen" && (
        <NotePopover
          x={selection.region.x}
          y={selection.region.y + selection.region.h + 10}
          comment={comment}
          onSave={(written) => void save(written, selection.region)}
          onCancel={onDone}
        />
      )}
    </LayerPortal>
  );
}
