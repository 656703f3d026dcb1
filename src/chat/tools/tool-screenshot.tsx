import { useState } from "react";
import { useAvatarImage } from "@/lib/images/avatar-image";
import { classNames } from "@/ui/class-names";

const LABEL = "Screenshot from This PC";

/** A screenshot that the bot took of the user's computer. A click toggles its size. */
export function ToolScreenshot({ src: address }: { readonly src: string }) {
  const { src } = useAvatarImage(address);
  const [lastSrc, setLastSrc] = useState(src);
  const [isLarge, setLarge] = useState(false);
  // Keep showing the previous image until the next one has loaded.
  if (src && src !== lastSrc) setLastSrc(src);
  if (!lastSrc) return null;
  return (
    <button
      type="button"
      data-testid="tool-screen"
      aria-label={LABEL}
      aria-pressed={isLarge}
      onClick={() => setLarge(!isLarge)}
      className={classNames("overflow-hidden rounded-lg border", isLarge ? "w-full max-w-240" : "w-72 max-w-full")}
    >
      <img src={lastSrc} alt={LABEL} className="w-full" />
    </button>
  );
}
