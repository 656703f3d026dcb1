import { companionStateSchema } from "@shared/bridge/remote-access";
import { expect, test } from "vitest";
import {
  type PairingRouteMode,
  pairingRouteFor,
  pairingTarget,
  protectedEndpointStillListed,
  validPairingEndpoints,
} from "./endpoints";

const HOSTED = { url: "https://mara.example", kind: "hosted", priority: 5 };
const TAILNET = { url: "http://mara.tail1.ts.net:8810", kind: "tailnet", priority: 1 };
const LAN = { url: "http://192.168.1.2:8810", kind: "lan", priority: 2 };
const BONJOUR = { url: "http://mara.local:8810", kind: "bonjour", priority: 3 };

const companion = (fields: object) => companionStateSchema.parse({ enabled: true, devices: [], ...fields });

test.each([
  { url: "https://mara.example/", kind: "hosted", kept: "https://mara.example" },
  { url: "https://mara.example:443", kind: "hosted", kept: "https://mara.example" },
  { url: "http://mara.ts.net.", kind: "tailnet", kept: "http://mara.ts.net." },
  { url: "http://[fe80::1]:8810", kind: "lan", kept: "http://[fe80::1]:8810" },
  { url: "http://mara.example", kind: "hosted" },
  { url: "https://192.168.1.2", kind: "lan" },
  { url: "http://mara.ts.net.example", kind: "tailnet" },
  { url: "https://mara.example/path", kind: "hosted" },
  { url: "https://mara.example?query", kind: "hosted" },
  { url: "https://mara@mara.example", kind: "hosted" },
  { url: "http://192.168.1.2:0", kind: "lan" },
  { url: "http://192.168.1.2", kind: "radio" },
  { url: "not an address", kind: "lan" },
])("an endpoint is a bare origin that suits its kind: $kind $url", ({ url, kind, kept }) => {
  expect(validPairingEndpoints([null, { url, kind, priority: 0 }]).map((endpoint) => endpoint.url)).toEqual(
    kept ? [kept] : [],
  );
});

test("the first endpoint of an origin counts, and the eight preferred ones stay", () => {
  const priorities = [1_000_000, 1_000_001, -1, 2.5, "4"];
  const odd = priorities.map((priority, index) => ({ ...LAN, url: `http://10.0.0.${index}`, priority }));
  expect(validPairingEndpoints([...odd, { ...LAN, url: "http://10.0.0.0", priority: 0 }])).toEqual([odd[0]]);

  const many = Array.from({ length: 9 }, (_, index) => ({
    ...LAN,
    url: `http://10.0.1.${index}`,
    priority: 9 - index,
  }));
  expect(validPairingEndpoints(many)).toEqual(many.slice(1).reverse());
  expect(validPairingEndpoints(undefined)).toEqual([]);
});

test.each<{ mode: PairingRouteMode; state: object; target: object | null }>([
  { mode: "automatic", state: { endpoints: [LAN, TAILNET] }, target: null },
  {
    mode: "automatic",
    state: { endpoints: [LAN, HOSTED], hosts: ["mara.local"] },
    target: { address: "mara.example", port: 443, hosts: ["mara.example"], endpoints: [HOSTED] },
  },
  {
    mode: "tailscale",
    state: { endpoints: [LAN, HOSTED, TAILNET], hosts: ["MARA.ts.net.", "mara.local"] },
    target: {
      address: "mara.tail1.ts.net",
      port: 8810,
      hosts: ["mara.tail1.ts.net", "MARA.ts.net."],
      endpoints: [
        { ...TAILNET, priority: 0 },
        { ...HOSTED, priority: 100 },
      ],
    },
  },
  {
    mode: "tailscale",
    state: { endpoints: [LAN], tailnetName: " mara.ts.net ", port: 99 },
    target: { address: "mara.ts.net", port: 99, hosts: ["mara.ts.net"] },
  },
  { mode: "tailscale", state: { tailnetName: "mara.example" }, target: null },
  {
    mode: "local",
    state: { endpoints: [BONJOUR, TAILNET, HOSTED, LAN], hosts: ["mara.ts.net", "mara.local"] },
    target: {
      address: "192.168.1.2",
      hosts: ["192.168.1.2", "mara.local"],
      endpoints: [
        { ...LAN, priority: 0 },
        { ...HOSTED, priority: 100 },
        { ...BONJOUR, priority: 200 },
      ],
    },
  },
  { mode: "local", state: { endpoints: [BONJOUR], hosts: ["mara.local"] }, target: null },
  {
    mode: "local",
    state: { hosts: ["mara", "Mara.local"], discovery: { advertising: true, name: "Mara" } },
    target: { address: "mara.local", port: 8810, endpoints: [{ ...BONJOUR, priority: 0 }] },
  },
  { mode: "local", state: { lan: "fe80::1" }, target: { address: "[fe80::1]", port: 8810 } },
])("the $mode route leads to $target.address", ({ mode, state, target }) => {
  const found = pairingTarget(companion(state), mode);
  if (target) expect(found).toMatchObject(target);
  else expect(found).toBeNull();
});

test("a protected route lasts as long as its endpoint", () => {
  const state = companion({ endpoints: [HOSTED, TAILNET, LAN] });
  const lost = { endpoints: [LAN, { ...HOSTED, url: "https://other.example" }] };
  for (const [mode, survives] of [
    ["automatic", false],
    ["tailscale", false],
    ["local", true],
  ] as const) {
    const route = pairingRouteFor(state, mode);
    if (!route) throw new Error(`no ${mode} route`);
    expect(protectedEndpointStillListed(state, route)).toBe(true);
    expect(protectedEndpointStillListed(lost, route)).toBe(survives);
  }
});
