import { ignored } from "@shared/errors/ignored";
import { phonePlugin } from "@/lib/bridge/bridge";

export type HapticKind = "light" | "medium" | "success";

/** Triggers haptic feedback. Does nothing outside the phone app or on devices without it. */
export function haptic(kind: HapticKind = "light"): void {
  const haptics = phonePlugin("Haptics");
  const feedback =
    kind === "success" ? haptics?.notification({ type: "SUCCESS" }) : haptics?.impact({ style: kind.toUpperCase() });
  feedback?.catch(ignored("the phone only does not vibrate"));
}
