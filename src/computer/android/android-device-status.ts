import { reasonOf } from "@shared/errors/reason";
import { z } from "zod";
import { desktopBridge } from "@/lib/bridge/bridge";
import { useLoading } from "@/lib/loading/use-loading";

const statusSchema = z.object({
  available: z.boolean().catch(false),
  devices: z.array(z.object({ serial: z.string(), model: z.string(), state: z.string() })).catch([]),
  reasonCode: z.string().optional().catch(undefined),
  message: z.string().optional().catch(undefined),
});

/** The Android phones that are attached to this computer by cable. */
export type AndroidDeviceStatus = z.infer<typeof statusSchema>;
/** Only a device in the state "device" can be used. */
export type AndroidDevice = AndroidDeviceStatus["devices"][number];

const NO_DEVICES: AndroidDeviceStatus = { available: false, devices: [] };
const STATUS_EVERY_MS = 2000;

export function useAndroidDevices(): AndroidDeviceStatus {
  const isEnabled = desktopBridge()?.androidDevice !== undefined;
  return useLoading(readStatus, { isEnabled, pollMs: STATUS_EVERY_MS }).loaded.value ?? NO_DEVICES;
}

async function readStatus(): Promise<AndroidDeviceStatus> {
  try {
    return statusSchema.safeParse(await desktopBridge()?.androidDevice?.status()).data ?? NO_DEVICES;
  } catch (error) {
    return { ...NO_DEVICES, reasonCode: "adb-failed", message: reasonOf(error) };
  }
}
