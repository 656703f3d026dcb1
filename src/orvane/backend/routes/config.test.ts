// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import { fillLocalStorage } from "@/lib/storage/fake-full-storage";
import { dispatchLocalRoute } from "../router/router";
import { registerConfigRoutes } from "./config";

vi.mock("@/lib/session/identity", () => ({
  currentIdentity: () => ({ userId: "u1", email: "ada@example.com" }),
  onIdentityChange: () => {},
}));

registerConfigRoutes();
beforeEach(() => localStorage.clear());

async function patchConfig(body: object) {
  const request = new Request("http://localhost/api/config", { method: "PATCH", body: JSON.stringify(body) });
  return (await dispatchLocalRoute(request))?.json();
}

test("the profile name is persisted, and a blank name falls back to the default", async () => {
  expect((await patchConfig({ profile: { name: " Ada L. " } })).profile).toEqual({
    name: "Ada L.",
    email: "ada@example.com",
  });
  expect((await patchConfig({ profile: {} })).profile.name).toBe("Ada L.");
  expect((await patchConfig({ profile: { name: " " } })).profile.name).toBe("ada");
});

test("if storage is full, a changed setting applies until the page closes", async () => {
  const endFull = fillLocalStorage();
  expect((await patchConfig({ language: "fr" })).language).toBe("fr");
  endFull();
  expect((await patchConfig({ features: { browser: true } })).language).toBe("fr");
});

test("concurrent changes are all saved, and credentials never appear in plain text", async () => {
  await Promise.all([patchConfig({ tts: { voice: "nova", key: "a-credential" } }), patchConfig({ language: "de" })]);
  const config = await patchConfig({});
  expect([config.tts.voice, config.language]).toEqual(["nova", "de"]);
  expect(JSON.stringify([config, localStorage])).not.toContain("a-credential");
  expect(localStorage.getItem("orvanebot.key")).toMatch(/^aes-gcm:/);
});
