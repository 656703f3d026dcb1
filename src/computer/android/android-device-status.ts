import { reasonOf } from "@shared/errors/reason";
import { useEffect, useState } from "react";
import { z } from "zod";
import { desktopBridge } from "@/lib/bridge/bridge";
import { pollWhileVisible } from "@/lib/polling/poll-while-visible";

const statusSchema = z.object({
  available: z.boolean().catch(false),
  devices: z.array(z.object({ serial: z.string(), model: z.string(), state: z.string() })).catch([]),
  reasonCode: z.string().optional().catch(undefined),
  message: z.string().optional().catch(undefined),
});

/** The Android phones that are attached to this computer by cable. */
export type AndroidDeviceStatus = z.infer<typeof statusSchema>;
/** Only the state "device" can be used. */
export type AndroidDevice = AndroidDeviceStatus["devices"][number];

const NO_DEVICES: AndroidDeviceStatus = { available: false, devices: [] };
const STATUS_EVERY_MS = 2000;

export function useAndroidDevices(): AndroidDeviceStatus {
  const [status, setStatus] = useState(NO_DEVICES);
  useEffect(() => {
    const bridge = desktopBridge()?.androidDevice;
    if (!bridge) return undefined;
    let isOver = false;
    const update = (next: AndroidDeviceStatus) => {
      if (isOver || document.visibilityState === "hidden") return;
      // Most responses change nothing, and must not render the panel anew.
      setStatus((current) => (JSON.stringify(current) === JSON.stringify(next) ? current : next));
    };
    const ask = () =>
      void bridge.status().then(
        (response) => update(statusSchema.safeParse(response).data ?? NO_DEVICES),
        (error) => update({ ...NO_DEVICES, reasonCode: "adb-failed", message: reasonOf(error) }),
      );
    const stop = pollWhileVisible(ask, STATUS_EVERY_MS, { immediately: true });
    return () => {
      isOver = true;
      stop();
    };
  }, []);
  return status;
}
