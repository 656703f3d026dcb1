import { type SyntheticEvent, useEffect } from "react";
import type { WindowFit } from "../desktop/geometry";

export type FitListener = (fit: WindowFit | undefined) => void;

/** Fits the window to an image for as long as the caller is mounted. Returns the image's load handler. */
export function useImageFit(onFit: FitListener, extra: number) {
  useEffect(() => () => onFit(undefined), [onFit]);
  return ({ currentTarget: { naturalWidth, naturalHeight } }: SyntheticEvent<HTMLImageElement>) => {
    if (naturalWidth > 0) onFit({ aspect: naturalHeight / naturalWidth, extra });
  };
}
