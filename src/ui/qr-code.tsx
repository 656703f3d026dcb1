import { useCallback } from "react";
import { useLoading } from "@/lib/loading/use-loading";
import { LoadError } from "./loaded-view";

export interface QrCodeProps {
  readonly value: string;
  /** The image's accessible name. */
  readonly label: string;
  /** The width and height in pixels. */
  readonly size?: number;
}

/** Dark on white in every skin and contrast theme, because many cameras cannot read other QR codes. */
export function QrCode({ value, label, size = 180 }: QrCodeProps) {
  const { loaded, reload } = useLoading(useCallback(() => renderQrCode(value), [value]));
  if (loaded.status === "failed") return <LoadError reason={loaded.reason} onRetry={reload} />;
  return (
    <div className="w-fit flex-none rounded-lg border bg-white p-4 forced-color-adjust-none">
      <img src={loaded.value} alt={label} style={{ width: size, height: size }} />
    </div>
  );
}

async function renderQrCode(value: string): Promise<string> {
  const { renderSVG } = await import("uqr");
  const svg = renderSVG(value, { ecc: "M", border: 0, blackColor: "#111111" });
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}
