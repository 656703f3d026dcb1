import { reasonOf } from "@shared/errors/reason";
import { isRecord } from "@shared/values/is-record";
import { useEffect, useState } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { pollInTurn } from "@/lib/polling/poll-in-turn";

const FRAME_PAUSE_MS = 850;

/**
 * The phone's current picture as a data URL; nothing is fetched without a serial number. After a failure, the last
 * picture stays.
 */
export function useAndroidFrames(serial: string | undefined, onError: (message: string) => void): string | undefined {
  const [frame, setFrame] = useState<{ readonly serial: string; readonly dataUrl: string }>();
  useEffect(() => {
    const bridge = desktopBridge()?.androidDevice;
    if (!bridge || !serial) return undefined;
    const stop = pollInTurn(async (signal) => {
      try {
        const response = await bridge.frame(serial);
        if (signal.aborted) return 0;
        if (isRecord(response) && typeof response.dataUrl === "string") setFrame({ serial, dataUrl: response.dataUrl });
        onError("");
      } catch (error) {
        if (!signal.aborted) onError(reasonOf(error));
      }
      return FRAME_PAUSE_MS;
    });
    return () => {
      stop();
      setFrame(undefined);
    };
  }, [serial, onError]);
  return frame?.serial === serial ? frame?.dataUrl : undefined;
}
