import { ImageIcon } from "lucide-react";
import { translate } from "@/lib/language/translate";

export interface MarkdownImageProps {
  /** As `markdownUrlTransform` leaves it. */
  readonly src: string;
  readonly alt: string;
  /** Where the link leads that the picture stands in. */
  readonly openUrl?: string;
  /** Where the picture's "!" stands in the message's text: the picture is fetched by it. */
  readonly offset: number;
}

/** A picture in a text. Nothing is fetched from its host. */
export function MarkdownImage({ src, alt, openUrl = src }: MarkdownImageProps) {
  const name = alt.trim() || "Image";
  return (
    <span className="inline-flex max-w-full items-center gap-2 rounded-lg border px-3 py-2 text-base text-ink-secondary">
      <ImageIcon />
      <span className="truncate">{name}</span>
      {/^https?:\/\//i.test(openUrl) && (
        <a
          href={openUrl}
          target="_blank"
          rel="noopener noreferrer"
          className="whitespace-nowrap text-accent-text hover:underline"
        >
          {translate("attach.openOriginal")}
        </a>
      )}
    </span>
  );
}
