import { companionStateSchema } from "@shared/bridge/remote-access";
import { expect, test } from "vitest";
import { connectionRows, lastSeenText, remoteAccessPill, tailscaleCardStatus } from "./remote-access-texts";

const device = { id: "phone", name: "Phone" };
const stateWith = (changes: object) => companionStateSchema.parse({ enabled: true, devices: [], ...changes });

test.each([
  { changes: { enabled: false, error: "No port is free" }, text: "Remote access needs attention" },
  { changes: { enabled: false, devices: [device] }, text: "Remote access off" },
  { changes: { devices: [device] }, text: "1 device paired" },
  { changes: { devices: [device, { ...device, id: "tablet" }] }, text: "2 devices paired" },
  { changes: {}, text: undefined },
])("remote access in a few words: $text", ({ changes, text }) => {
  expect(remoteAccessPill(stateWith(changes))?.text).toBe(text);
});

test.each([
  { changes: { error: "No port is free", tailnetName: "mara.ts.net" }, isAvailable: true, kind: "error" },
  { changes: { tailnetName: "mara.ts.net" }, isAvailable: true, kind: "ready" },
  { changes: { enabled: false, tailscale: "100.1.2.3" }, isAvailable: false, kind: "magicdns" },
  { changes: {}, isAvailable: false, kind: "unavailable" },
  { changes: { enabled: false }, isAvailable: false, kind: "unchecked" },
])("Tailscale is $kind", ({ changes, isAvailable, kind }) => {
  expect(tailscaleCardStatus(stateWith(changes), isAvailable).kind).toBe(kind);
});

test("a device was last seen", () => {
  const seen = [89, 90, 3570, 86_400 * 3].map((seconds) => lastSeenText(0, seconds * 1000));
  expect(seen).toEqual(["just now", "2 min ago", "1 h ago", "3 d ago"]);
});

test("each address is listed once, and one that is no URL as it is", () => {
  const state = stateWith({
    port: 8810,
    endpoints: [{}, { kind: "hosted", url: "mara" }],
    tailnetName: "mara.ts.net",
    tailscale: "100.1.2.3",
    lan: "192.168.1.2",
    addresses: ["192.168.1.2", "fd00::1", "100.1.2.3", "10.0.0.4"],
  });
  expect(connectionRows(state).map(({ label, value }) => `${label} ${value}`)).toEqual([
    "Secure route mara",
    "Tailscale mara.ts.net:8810",
    "Wi-Fi 192.168.1.2:8810",
    "Local route 1 [fd00::1]:8810",
    "Local route 2 10.0.0.4:8810",
  ]);
});
