import { useState } from "react";
import { PdfPreview, ZipListingPreview } from "../../previews";
import { Centered } from "../parts/placeholders";
import { type FitListener, useImageFit } from "../parts/use-image-fit";

/** The kind is also shown under the file's name. */
export type MediaKind = "PDF Document" | "Image" | "Movie" | "Audio" | "Zip Archive" | "Document";

/** The height of the tool bar and the padding, in virtual pixels. */
const HEIGHT_AROUND_IMAGE = 84;

export function mediaKindOf(path: string, mime = ""): MediaKind {
  if (mime === "application/pdf") return "PDF Document";
  if (mime.startsWith("image/")) return "Image";
  if (mime.startsWith("video/") || /\.(?:mp4|m4v|webm|mov|ogv)$/i.test(path)) return "Movie";
  if (mime.startsWith("audio/") || /\.(?:mp3|wav|m4a|aac|og[ga]|opus|flac)$/i.test(path)) return "Audio";
  return /\.zip$/i.test(path) ? "Zip Archive" : "Document";
}

interface MediaViewProps {
  readonly kind: MediaKind;
  readonly name: string;
  readonly url: string;
  readonly bytes: Uint8Array | undefined;
  readonly onFit: FitListener;
}

/** Shows a file that is not text. Key it by `url`. */
export function MediaView({ kind, name, url, bytes, onFit }: MediaViewProps) {
  const fitWindow = useImageFit(onFit, HEIGHT_AROUND_IMAGE);
  const [isDamaged, setDamaged] = useState(false);
  const source = { src: url, onError: () => setDamaged(true) };
  switch (isDamaged ? "Document" : kind) {
    case "Image":
      return <img {...source} alt={name} className="size-full object-contain p-4" onLoad={fitWindow} />;
    case "Movie":
      return <video {...source} controls className="size-full bg-black" />;
    case "Audio":
      return (
        <Centered>
          <span className="grid size-24 place-items-center rounded-xl text-3xl text-white [background:var(--portal-tile-apps)]">
            ♪
          </span>
          {name}
          <audio {...source} controls />
        </Centered>
      );
    case "PDF Document":
      // Use pdf.js, because this preview opens by itself. In the browser's viewer, a hostile PDF could show dialogs in
      // the app's name.
      return <PdfPreview url={url} title={name} />;
    case "Zip Archive":
      return bytes && <ZipListingPreview bytes={bytes} tone="dark" />;
    case "Document":
      return <Centered>No preview for this kind of file. Open it in the workspace to download it.</Centered>;
  }
}
