import { useState } from "react";
import { createBoundedCache } from "@/lib/cache/bounded-cache";
import { translate } from "@/lib/language/translate";
import { memo } from "@/lib/language/use-language";
import { ImageViewer } from "./lazy-image-viewer";

export interface BotScreenImageProps {
  readonly id: string;
  /** Base64 image data. It is dropped from older messages to save memory. */
  readonly png?: string;
  readonly mime?: string;
}

const SCREEN_SIZE_MEMORY = 400;

/** The rendered size of each screenshot, so that the layout does not shift when its data is dropped. */
const sizes = createBoundedCache<{ readonly width: number; readonly height: number }>({ entries: SCREEN_SIZE_MEMORY });

/** A screenshot of the bot's computer. A click opens it in the image viewer. */
export const BotScreenImage = memo(function BotScreenImage({ id, png, mime = "image/png" }: BotScreenImageProps) {
  const [isOpen, setOpen] = useState(false);
  const name = translate("chat.botScreen");
  if (!png) {
    const size = sizes.get(id);
    return (
      size && (
        <p
          className="grid max-w-full place-items-center rounded-lg bg-inset text-ink-secondary"
          style={{ width: size.width, aspectRatio: size.width / size.height }}
        >
          {name}
        </p>
      )
    );
  }
  const src = `data:${mime};base64,${png}`;
  const saveName = mime === "image/jpeg" ? "screen.jpg" : "screen.png";
  return (
    <>
      <button type="button" onClick={() => setOpen(true)} className="block w-fit overflow-hidden rounded-lg">
        <img
          src={src}
          alt={name}
          className="max-h-96 max-w-full"
          onLoad={({ currentTarget: { offsetWidth: width, offsetHeight: height } }) => sizes.set(id, { width, height })}
        />
      </button>
      {isOpen && <ImageViewer image={{ src, name, saveName }} onClose={() => setOpen(false)} />}
    </>
  );
});
