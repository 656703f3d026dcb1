import { expect, test } from "vitest";
import { DEFAULT_CAPABILITIES } from "@/lib/capabilities/capabilities";
import { localControlUnavailableReason } from "./local-control-reason";

test.each([
  { platform: "darwin", local: { available: true }, supports: false, reason: "The selected provider" },
  { platform: "darwin", local: { available: true }, reason: undefined },
  { platform: "linux", local: { enabled: true, reasonCode: "wayland-compositor-unsupported" }, reason: "GNOME" },
  { platform: "linux", local: { enabled: true, message: "No display" }, reason: "No display" },
  { platform: "linux", label: "Browser", reason: "Enable the local control beta" },
  { platform: "win32", label: "Browser", reason: "requires the desktop app" },
  { platform: "win32", reason: "could not start" },
] as const)("$platform $label $local: $reason", ({ platform, label = "Desktop", local, supports = true, reason }) => {
  const { host, localComputer } = DEFAULT_CAPABILITIES;
  const capabilities = { host: { ...host, platform, label }, localComputer: { ...localComputer, ...local } };
  expect(localControlUnavailableReason({ capabilities, providerSupportsLocal: supports })).toEqual(
    reason && expect.stringContaining(reason),
  );
});
