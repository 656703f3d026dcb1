import { type SyntheticEvent, useState } from "react";
import { forgetAvatarImage, useAvatarImage } from "@/lib/images/avatar-image";
import { useOnComputerStart } from "@/store";

/** The loading state of an image. */
export interface Picture {
  readonly state: "loading" | "ready" | "failed";
  /** The URL to display and download it from. */
  readonly src?: string;
  readonly type?: string;
  /** Why the fetch failed. */
  readonly error?: string;
  /** The <img> element, once it has loaded. */
  readonly element?: HTMLImageElement;
  /** The React key for the <img>. It changes with each attempt. */
  readonly key: string;
  /** Spread these onto the <img>. */
  readonly events: {
    readonly onLoad: (event: SyntheticEvent<HTMLImageElement>) => void;
    readonly onError: () => void;
  };
  /** Fetches the image again. Call it only on a click, because it may wake the computer that holds the image. */
  retry(): void;
}

/** Fetches an image and tracks it until its <img> has loaded. An empty URL stays in the loading state. */
export function usePicture(address: string): Picture {
  const [attempt, setAttempt] = useState(0);
  const { src, type, error } = useAvatarImage(address, attempt);
  useOnComputerStart(error !== undefined, () => setAttempt(attempt + 1));
  const key = `${attempt} ${address}`;
  const [shown, setShown] = useState<{ readonly key: string; readonly element?: HTMLImageElement }>();
  const outcome = shown?.key === key ? shown : undefined;
  const isFailed = error !== undefined || (outcome && !outcome.element);
  return {
    state: isFailed ? "failed" : outcome ? "ready" : "loading",
    src,
    type,
    error,
    element: outcome?.element,
    key,
    events: {
      onLoad: ({ currentTarget: element }) => setShown({ key, element }),
      onError: () => setShown({ key }),
    },
    retry() {
      forgetAvatarImage(address);
      setAttempt(attempt + 1);
    },
  };
}
