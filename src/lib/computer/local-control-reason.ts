import type { ZoravarCapabilities } from "@/lib/capabilities/capabilities";

interface LocalControl {
  readonly capabilities: Pick<ZoravarCapabilities, "host" | "localComputer">;
  /** Whether the bot's engine supports controlling the user's computer. */
  readonly providerSupportsLocal: boolean;
}

/** Why a bot cannot control the user's computer; undefined if it can. */
export function localControlUnavailableReason({
  capabilities,
  providerSupportsLocal,
}: LocalControl): string | undefined {
  const { host, localComputer } = capabilities;
  if (!providerSupportsLocal) return "The selected provider cannot request approvals for local computer actions.";
  if (localComputer.available) return undefined;
  if (host.platform === "linux") return linuxReason(localComputer);
  if (host.label === "Browser") return "Local computer control requires the desktop app.";
  if (host.platform === "win32") {
    return "The bundled Cua Driver could not start. Restart Orvane Zoravar and check Diagnostics if it still fails.";
  }
  return "CUA Driver is not ready for local computer control.";
}

function linuxReason({ reasonCode, enabled, message }: ZoravarCapabilities["localComputer"]): string {
  if (reasonCode === "linux-wayland-seat-safety-blocked") {
    return "Local computer control is not available on Wayland yet. Sign out and choose Ubuntu on Xorg to use This computer.";
  }
  if (reasonCode === "wayland-compositor-unsupported") {
    return "Wayland local control is currently limited to GNOME. Xorg remains available on supported desktops.";
  }
  if (enabled) return message || "Cua Driver is not ready for local control.";
  return "Enable the local control beta and complete the Cua Driver checks first.";
}
