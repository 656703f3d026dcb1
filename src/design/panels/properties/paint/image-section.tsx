import { ASSET_SOURCE } from "@shared/design/folder-layout";
import { optionOrUndefined } from "@shared/design/values";
import { ImagePlus, Link2 } from "lucide-react";
import { useState } from "react";
import { Button, SegmentedControl } from "@/ui";
import { pickLayerImage } from "../../../actions/create-layers";
import type { Point } from "../../../model/geometry";
import { PLACEHOLDER_IMAGE } from "../../../model/new-layer";
import { backgroundPositionCss, parseBackgroundPosition } from "../../../model/paint/backgrounds";
import { useDesignSession } from "../../../session-context";
import { useDesignAssetSrc } from "../../../use-design-asset-src";
import { IconToggle } from "../../controls/choice-fields";
import { LabeledTextField } from "../../controls/text-fields";
import { Section } from "../section";
import type { BoardSectionProps } from "../section-props";
import { BackgroundPositionGrid, ImageUrlField, isHttpsAddress } from "./image-controls";

const FITS = [
  { value: "cover", label: "Cover" },
  { value: "contain", label: "Contain" },
  { value: "fill", label: "Stretch" },
] as const;
const MAX_ALT_TEXT = 300;
const MAX_TOOLTIP = 2000;

export function ImageSection({ board, node, onStyle, onNode }: BoardSectionProps) {
  const { id, style, src = "", alt = "" } = node;
  const session = useDesignSession();
  const [showsLink, setShowsLink] = useState(false);
  const fit = optionOrUndefined(["contain", "fill"] as const, style["object-fit"]) ?? "cover";
  const position = parseBackgroundPosition(style["object-position"]) ?? { x: 50, y: 50 };
  const upload = () => pickLayerImage(session, board.id, id);

  function setPosition({ x, y }: Point) {
    const css = backgroundPositionCss(x, y);
    onStyle({ "object-position": css === "center" ? null : css }, `objpos:${id}`);
  }

  return (
    <Section title="Image">
      <PictureButton src={isPlaceholder(src) ? undefined : src} onClick={upload} />
      <div className="flex items-center gap-1 text-sm">
        <span title={src.slice(0, MAX_TOOLTIP)} className="flex-1 truncate text-ink-secondary">
          {sourceLabel(src)}
        </span>
        <Button onClick={upload}>Upload</Button>
        <IconToggle label="Use a link" icon={<Link2 />} active={showsLink} onClick={() => setShowsLink(!showsLink)} />
      </div>
      {showsLink && (
        <ImageUrlField autoFocus src={src} onCommit={(address) => onNode((layer) => ({ ...layer, src: address }))} />
      )}
      <LabeledTextField
        label="Alt text"
        value={alt}
        onCommit={(text) => onNode((layer) => ({ ...layer, alt: text.slice(0, MAX_ALT_TEXT) }))}
      />
      <SegmentedControl
        variant="dense"
        label="Image fit"
        options={FITS}
        value={fit}
        onChange={(value) => onStyle({ "object-fit": value }, `fit:${id}`)}
      />
      {fit !== "fill" && <BackgroundPositionGrid {...position} onChange={setPosition} />}
    </Section>
  );
}

function PictureButton({ src, onClick }: { readonly src: string | undefined; readonly onClick: () => void }) {
  const picture = useDesignAssetSrc(src);
  return (
    <button
      type="button"
      title="Choose an image from this computer"
      className="group relative flex aspect-16/10 flex-col items-center justify-center gap-1 overflow-hidden rounded-md bg-raised text-ink-secondary text-sm transition-colors hover:bg-raised-hover"
      onClick={onClick}
    >
      {src ? (
        <>
          <img src={picture} alt="" className="absolute inset-0 size-full object-cover" />
          <span className="relative rounded-sm bg-panel px-2 py-1 font-medium text-ink opacity-0 transition-opacity group-hover:opacity-100 group-focus-visible:opacity-100">
            Replace
          </span>
        </>
      ) : (
        <>
          <ImagePlus />
          Upload an image
        </>
      )}
    </button>
  );
}

function isPlaceholder(src: string): boolean {
  return src === "" || src === PLACEHOLDER_IMAGE || (src.startsWith("data:image/svg") && src.includes("e5e5e5"));
}

function sourceLabel(src: string): string {
  if (isPlaceholder(src)) return "No image yet";
  if (ASSET_SOURCE.test(src)) return decodeURIComponent(src.slice(src.indexOf("/") + 1));
  return isHttpsAddress(src) ? (URL.parse(src)?.hostname ?? src) : "Inline image";
}
