import { reasonOf } from "@shared/errors/reason";
import { useEffect, useState } from "react";
import { z } from "zod";
import { isComputerBusyConflict } from "@/lib/computer/busy-conflict";
import { ApiError, fetchLocalApi } from "@/lib/local-api/local-api";
import { pollInTurn } from "@/lib/polling/poll-in-turn";
import type { Bot } from "@/lib/records/bot";

const IDLE_PAUSE_MS = 30_000;
const BUSY_PAUSE_MS = 4000;
const CONFLICT_PAUSE_MS = 1000;
/**
 * While the computer changes its state, the backend reports a conflict. After this long, the picture counts as
 * unavailable.
 */
const CONFLICT_PATIENCE_MS = 10_000;
const SCREENSHOT_TIMEOUT_MS = 90_000;

const screenshotSchema = z.object({
  png: z.string().regex(/^[A-Za-z0-9+/=]+$/),
  format: z.enum(["png", "jpeg"]),
});

export function screenshotDataUrl(response: unknown): string | undefined {
  const screenshot = screenshotSchema.safeParse(response).data;
  return screenshot && `data:image/${screenshot.format};base64,${screenshot.png}`;
}

interface DesktopPreview {
  readonly picture?: string;
  readonly isLoading: boolean;
  readonly isUnavailable: boolean;
}

const LOADING: DesktopPreview = { isLoading: true, isUnavailable: false };

/** The current picture of a bot's cloud desktop. It is refreshed while `isWatched`. Key the component by the bot. */
export function useDesktopPreview({ id, busy }: Bot, isWatched: boolean): DesktopPreview {
  const [preview, setPreview] = useState(LOADING);
  useEffect(() => {
    if (!isWatched) return undefined;
    let conflictSince: number | undefined;
    const pause = busy ? BUSY_PAUSE_MS : IDLE_PAUSE_MS;
    return pollInTurn(async (signal) => {
      const path = `/api/bots/${encodeURIComponent(id)}/computer/screenshot`;
      let picture: string | undefined;
      try {
        const options = { method: "POST", json: {}, signal, timeoutMs: SCREENSHOT_TIMEOUT_MS };
        picture = screenshotDataUrl(await fetchLocalApi(path, options));
      } catch (error) {
        const status = error instanceof ApiError ? error.status : undefined;
        if (!signal.aborted && isComputerBusyConflict({ status, message: reasonOf(error) })) {
          conflictSince ??= Date.now();
          const isOver = Date.now() - conflictSince >= CONFLICT_PATIENCE_MS;
          if (isOver) setPreview((shown) => ({ ...shown, isLoading: false, isUnavailable: true }));
          return CONFLICT_PAUSE_MS;
        }
      }
      if (signal.aborted) return pause;
      conflictSince = undefined;
      setPreview((shown) => ({
        picture: picture ?? shown.picture,
        isLoading: false,
        isUnavailable: picture === undefined,
      }));
      return pause;
    });
  }, [id, busy, isWatched]);
  return preview;
}
