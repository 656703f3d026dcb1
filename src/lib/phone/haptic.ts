import { isNativeShell } from "@/lib/bridge/bridge";

export type HapticKind = "light" | "medium" | "success";

/** Lets the phone answer a finger. Nothing happens anywhere else, nor where the phone cannot. */
export function haptic(kind: HapticKind = "light"): void {
  if (!isNativeShell()) return;
  const haptics = globalThis.Capacitor?.Plugins?.Haptics;
  const answer =
    kind === "success" ? haptics?.notification({ type: "SUCCESS" }) : haptics?.impact({ style: kind.toUpperCase() });
  answer?.catch(() => {});
}
