import { buildSetting } from "@/lib/settings/app-config";
import { SegmentedControl } from "@/ui";
import { newGestureKey } from "../../../model/document/commit-keys";
import { toHexColor } from "../../../model/hex-color";
import { MIXED } from "../../../model/mixed-style";
import type { FillLayer } from "../../../model/paint/fills";
import { ColorField } from "../../controls/color-field";
import { LabeledTextField } from "../../controls/text-fields";
import { Note } from "../section";
import type { FillEditorProps } from "./fill-editor-props";
import { GradientEditor } from "./gradient-editor";
import { ImageFillEditor } from "./image-fill-editor";

const KINDS = [
  { value: "solid", label: "Solid" },
  { value: "gradient", label: "Gradient" },
  { value: "image", label: "Image" },
] as const;

/**
 * A sample image for a new image fill. Keep it short: all fills of a layer share one CSS value, and the format limits
 * its length.
 */
const DRAWN_SAMPLE =
  '<svg xmlns="http://www.w3.org/2000/svg" width="1200" viewBox="0 0 12 8"><path d="M0 0h12v8H0" fill="#fdb"/>' +
  '<circle cx="8" cy="3" r="1" fill="#f85"/><path d="M0 6l4-3 4 3 4-2v4H0" fill="#68a"/>' +
  '<path d="M0 8l7-3 5 2v1" fill="#357"/></svg>';
const SAMPLE_PHOTO = buildSetting("samplePhotoUrl", `data:image/svg+xml;base64,${btoa(DRAWN_SAMPLE)}`);

export function FillEditor(props: FillEditorProps) {
  const { fill, onChange } = props;
  return (
    <>
      <SegmentedControl<FillLayer["kind"]>
        variant="dense"
        label="Fill kind"
        options={KINDS}
        value={fill.kind}
        onChange={(kind) => {
          if (kind !== fill.kind) onChange({ ...convertFill(fill, kind), hidden: fill.hidden }, newGestureKey("fill"));
        }}
      />
      <FillFields {...props} />
    </>
  );
}

function FillFields({ fill, id, index, onChange }: FillEditorProps) {
  switch (fill.kind) {
    case "solid":
      return (
        <ColorField
          label="Color"
          value={fill.color}
          onCommit={(color) => onChange(color ? { ...fill, color } : null, `bg:${id}`)}
        />
      );
    case "gradient":
      return <GradientEditor fill={fill} id={id} index={index} onChange={onChange} />;
    case "image":
      return <ImageFillEditor fill={fill} id={id} index={index} onChange={onChange} />;
    case "css":
      return (
        <>
          <LabeledTextField
            label="CSS"
            value={fill.css}
            onCommit={(css) => onChange(css ? { ...fill, css } : null, `bgcss:${id}`)}
          />
          <Note>A layer these controls can't edit. Change its CSS, or pick a kind above to replace it.</Note>
        </>
      );
  }
}

function convertFill(fill: FillLayer, kind: FillLayer["kind"]): FillLayer {
  if (kind === "image") return { kind, src: SAMPLE_PHOTO, fit: "cover", x: 50, y: 50 };
  const known = colorOf(fill);
  const color = known && known !== MIXED ? known : "#ffffff";
  if (kind !== "gradient") return { kind: "solid", color };
  const stops = [
    { color: toHexColor(color) ?? color, at: 0 },
    // Two stops with the same colour would be parsed as a solid fill.
    { color: toHexColor(color) === "#e8407f" ? "#ffffff" : "#e8407f", at: 100 },
  ];
  return { kind, type: "linear", angle: 180, stops };
}

function colorOf(fill: FillLayer): string | undefined {
  if (fill.kind === "solid") return fill.color;
  return fill.kind === "gradient" ? fill.stops[0]?.color : undefined;
}
