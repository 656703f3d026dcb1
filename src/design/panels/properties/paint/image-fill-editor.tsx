import { useAction } from "@/lib/local-api/use-action";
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

export function ImageFillEditor({ fill, id, index, onChange }: FillEditorProps<ImageFill>) {
  const canUpload = useDesignSession().bridge.uploadImage !== undefined;
  const setSource = (src: string) => onChange({ ...fill, src }, `bgimg:${id}`);
  // Each change of the position is an undo step of its own, except during the drag of a label.
  const positionKey = () => (isGestureActive() ? `bgpos:${id}` : newGestureKey("bgpos"));
  return (
    <>
      <div className="flex items-center gap-2 text-sm">
        <Swatch color={fillSwatchCss(fill)} className="h-10 w-14" />
        {canUpload && (
          <UploadButton label={isHttpsAddress(fill.src) ? "Replace image" : "Upload image"} index={index} />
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

function UploadButton({ label, index }: { readonly label: string; readonly index: number }) {
  const session = useDesignSession();
  const { isRunning, run } = useAction();
  return (
    <Button busy={isRunning} onClick={() => void run(() => uploadFillImage(session, index))}>
      {isRunning ? "Uploading…" : label}
    </Button>
  );
}
