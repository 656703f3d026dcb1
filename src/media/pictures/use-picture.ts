import { type SyntheticEvent, useState } from "react";
import { forgetAvatarImage, useAvatarImage } from "@/lib/images/avatar-image";

/** A picture on its way to the screen. */
export interface Picture {
  readonly state: "loading" | "ready" | "failed";
  /** What the page shows and saves it from. */
  readonly src?: string;
  readonly type?: string;
  /** Why it could not be fetched. */
  readonly error?: string;
  /** The element that shows it, once it does. */
  readonly element?: HTMLImageElement;
  /** Tells the elements of several attempts apart. */
  readonly key: string;
  /** For the element. */
  readonly events: {
    readonly onLoad: (event: SyntheticEvent<HTMLImageElement>) => void;
    readonly onError: () => void;
  };
  retry(): void;
}

/** Fetches the picture of an address and follows it until it is seen. An empty address stays on its way. */
export function usePicture(address: string): Picture {
  const [attempt, setAttempt] = useState(0);
  const { src, type, error } = useAvatarImage(address, attempt);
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
