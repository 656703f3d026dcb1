import { once } from "node:events";
import { mkdtempSync, rmSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { CodeRuntime } from "@shared/code/desktop-modules";
import { expect, onTestFinished, test, vi } from "vitest";
import { register } from "./phone-access";
import { PhoneSession } from "./phone-session";

/** Opens phone access with a platform that responds to permission requests with the given status. */
async function openPhoneAccess(permissionStatus: number) {
  const home = mkdtempSync(join(tmpdir(), "phone-access-"));
  vi.stubEnv("HAVREL_HOME", home);
  const requests: string[] = [];
  const platform = createServer(({ method, url }, response) => {
    requests.push(`${method} ${url}`);
    const status = url?.startsWith("/tunnel/permissions/") ? permissionStatus : 200;
    response.writeHead(status).end(JSON.stringify({ tunnelId: "t1", setupToken: "secret" }));
  }).listen(0, "127.0.0.1");
  await once(platform, "listening");
  onTestFinished(() => {
    platform.close();
    vi.unstubAllEnvs();
    rmSync(home, { recursive: true });
  });
  const handlers = new Map<string, (page: never, ...args: unknown[]) => unknown>();
  const secret = {
    stored: "",
    async write(text: string): Promise<void> {
      this.stored = text;
    },
  };
  register({
    handle: (channel: string, handler: () => unknown) => handlers.set(channel, handler),
    apiUrl: async () => `http://127.0.0.1:${(platform.address() as AddressInfo).port}`,
    session: async () => ({ accessToken: "token", user: { id: "u1" } }),
    phoneAccess: { read: async () => secret.stored, write: (text: string) => secret.write(text) },
  } as unknown as CodeRuntime);
  const invoke = async (name: string, argument?: unknown) =>
    handlers.get(`orvane:phone-access:${name}`)?.(undefined as never, argument);
  return { invoke, requests, secret };
}

test("turning phone access on again after a failure registers no second tunnel", async () => {
  const { invoke, requests, secret } = await openPhoneAccess(503);
  await expect(invoke("turn", true)).rejects.toThrow("503");
  await expect(invoke("turn", true)).rejects.toThrow("503");
  expect(requests.filter((request) => request === "POST /tunnel/connections")).toHaveLength(1);
  expect(JSON.parse(secret.stored)).toMatchObject({ isOn: false, pairing: { tunnelId: "t1" } });
});

test("a new code does not turn phone access on, and one that cannot be stored does not end it", async () => {
  const session = { setSharedChats: vi.fn(), stop: vi.fn() };
  const start = vi.spyOn(PhoneSession, "start").mockResolvedValue(session as unknown as PhoneSession);
  const { invoke, secret } = await openPhoneAccess(200);
  await invoke("turn", true);
  secret.write = () => Promise.reject(new Error("The disk is full"));
  await expect(invoke("renew-code")).rejects.toThrow("The disk is full");
  expect(session.stop).not.toHaveBeenCalled();

  secret.write = async () => {};
  await invoke("turn", false);
  await invoke("renew-code");
  expect(start).toHaveBeenCalledOnce();
});
