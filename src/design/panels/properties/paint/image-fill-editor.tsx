import { useEffect, useEffectEvent, useState } from "react";
import { Button, SegmentedControl } from "@/ui";
import { uploadFillImage } from "../../../actions/create-layers";
import { isGestureActive, newGestureKey } from "../../../model/document/commit-keys";
import { fillSwatchCss, type ImageFill } from "../../../model/paint/fills";
import { useDesignSession } from "../../../session-context";
import { Swatch } from "../../controls/field-box";
import { NumberField } from "../../controls/number-fields";
import type { FillEditorProps } from "./fill-editor-props";
import { BackgroundPositionGrid, ImageUrlField, isHttpsAddress } from "./image-controls";

const FITS = [
  { value: "cover", label: "Cover", title: "Fill the layer, cropping the picture" },
  { value: "contain", label: "Contain", title: "Show all of the picture" },
  { value: "tile", label: "Tile", title: "Repeat the picture" },
] as const;

export function ImageFillEditor({ fill, id, onChange }: FillEditorProps<ImageFill>) {
  const canUpload = useDesignSession().bridge.uploadImage !== undefined;
  const setSource = (src: string) => onChange({ ...fill, src }, `bgimg:${id}`);
  // Each change of position is an undo step of its own, except within the drag of a label.
  const positionKey = () => (isGestureActive() ? `bgpos:${id}` : newGestureKey("bgpos"));
  return (
    <>
      <div className="flex items-center gap-2 text-sm">
        <Swatch color={fillSwatchCss(fill)} className="h-10 w-14" />
        {canUpload && (
          <UploadButton label={isHttpsAddress(fill.src) ? "Replace image" : "Upload image"} onUploaded={setSource} />
        )}
      </div>
      <ImageUrlField src={fill.src} onCommit={setSource} />
      <SegmentedControl
        variant="dense"
        label="Image fit"
        options={FITS}
        value={fill.fit}
        onChange={(fit) => onChange({ ...fill, fit }, newGestureKey("bgfit"))}
      />
      {fill.fit === "tile" && (
        <NumberField
          px
          label="Tile size"
          placeholder="Auto"
          value={fill.size}
          onCommit={(size) => onChange({ ...fill, size: size ?? undefined }, `bgsize:${id}`)}
        />
      )}
      <BackgroundPositionGrid
        x={fill.x}
        y={fill.y}
        onChange={(point) => onChange({ ...fill, ...point }, positionKey())}
      />
    </>
  );
}

/** The result goes to the fill as it is when the upload ends, and is dropped if another layer is shown by then. */
function UploadButton({ label, onUploaded }: { readonly label: string; readonly onUploaded: (src: string) => void }) {
  const session = useDesignSession();
  const [upload, setUpload] = useState<Promise<string | null>>();
  const finish = useEffectEvent((src: string | null) => {
    setUpload(undefined);
    if (src) onUploaded(src);
  });

  useEffect(() => {
    let isCurrent = true;
    void upload?.then((src) => isCurrent && finish(src));
    return () => {
      isCurrent = false;
    };
  }, [upload]);

  return (
    <Button busy={upload !== undefined} onClick={() => setUpload(uploadFillImage(session))}>
      {upload ? "Uploading…" : label}
    </Button>
  );
}
