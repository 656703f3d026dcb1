import { once } from "node:events";
import { mkdtempSync, rmSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { CodeRuntime } from "@shared/code/desktop-modules";
import { expect, onTestFinished, test, vi } from "vitest";
import { register } from "./phone-access";

test("turning phone access on again after a failure registers no second tunnel, and a new code does not turn it on", async () => {
  const home = mkdtempSync(join(tmpdir(), "phone-access-"));
  vi.stubEnv("HAVREL_HOME", home);
  const requests: string[] = [];
  const platform = createServer(({ method, url }, response) => {
    requests.push(`${method} ${url}`);
    const isRefused = url?.startsWith("/tunnel/permissions/");
    response.writeHead(isRefused ? 503 : 200).end(JSON.stringify({ tunnelId: "t1", setupToken: "secret" }));
  }).listen(0, "127.0.0.1");
  await once(platform, "listening");
  onTestFinished(() => {
    platform.close();
    vi.unstubAllEnvs();
    rmSync(home, { recursive: true });
  });
  const handlers = new Map<string, (page: never, ...args: unknown[]) => unknown>();
  let stored = "";
  register({
    handle: (channel: string, handler: () => unknown) => handlers.set(channel, handler),
    apiUrl: async () => `http://127.0.0.1:${(platform.address() as AddressInfo).port}`,
    session: async () => ({ accessToken: "token", user: { id: "u1" } }),
    phoneAccess: {
      read: async () => stored,
      async write(text: string) {
        stored = text;
      },
    },
  } as unknown as CodeRuntime);

  const turnOn = async () => handlers.get("orvane:phone-access:turn")?.(undefined as never, true);
  await expect(turnOn()).rejects.toThrow("503");
  await expect(turnOn()).rejects.toThrow("503");
  expect(requests.filter((request) => request === "POST /tunnel/connections")).toHaveLength(1);
  expect(JSON.parse(stored)).toMatchObject({ isOn: false, pairing: { tunnelId: "t1" } });

  const page = { id: 1, send: vi.fn() };
  await handlers.get("orvane:phone-access:read")?.(page as never);
  await handlers.get("orvane:phone-access:renew-code")?.(page as never);
  expect(page.send).toHaveBeenCalledOnce(); // Phone access would also report its connection.
});
