import { useEffect, useState } from "react";

export interface QrCodeProps {
  readonly value: string;
  /** The accessible name. */
  readonly label: string;
  /** The width and height in pixels. */
  readonly size?: number;
}

/** A QR code. It is dark on white in every skin, because many cameras cannot read others. */
export function QrCode({ value, label, size = 180 }: QrCodeProps) {
  const [image, setImage] = useState<string>();
  useEffect(() => {
    let isCurrent = true;
    void import("qrcode")
      .then(({ toString: render }) =>
        render(value, {
          type: "svg",
          errorCorrectionLevel: "M",
          margin: 0,
          color: { dark: "#111111", light: "#ffffff" },
        }),
      )
      .then((svg) => isCurrent && setImage(`data:image/svg+xml,${encodeURIComponent(svg)}`));
    return () => {
      isCurrent = false;
    };
  }, [value]);
  return (
    <div className="w-fit flex-none rounded-lg border bg-white p-4">
      <img src={image} alt={label} style={{ width: size, height: size }} />
    </div>
  );
}
