// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { beforeEach, expect, test, vi } from "vitest";

beforeEach(() => {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true });
  vi.resetModules();
  localStorage.clear();
});

function Settings({ useMascotLook, useMascotEyes }: typeof import("./appearance")) {
  return `${useMascotLook()}, ${useMascotEyes()}`;
}

async function renderMascot() {
  const appearance = await import("./appearance");
  const place = document.createElement("p");
  await act(async () => createRoot(place).render(<Settings {...appearance} />));
  return { ...appearance, shown: () => place.textContent };
}

test.each([
  ["nothing", {}, "flat, glossy"],
  ["both choices", { "vym-mascot-style": "plush", "orvanebot.mascot-eyes.v1": "simple" }, "plush, simple"],
  ["invalid values", { "vym-mascot-style": "Plush", "orvanebot.mascot-eyes.v1": "Simple" }, "flat, glossy"],
  ["a legacy plush bot", { "orvanebot.bots.v1": '{"b":{"mascotStyle":"plush"}}' }, "plush, glossy"],
])("reads the appearance with %s in storage", async (_, stored, expected) => {
  for (const [key, text] of Object.entries(stored)) localStorage.setItem(key, text);
  expect((await renderMascot()).shown()).toBe(expected);
});

test("a change applies immediately, including one made in another window", async () => {
  const { shown, setMascotLook } = await renderMascot();
  await act(async () => setMascotLook("plush"));
  expect(shown()).toBe("plush, glossy");
  localStorage.setItem("vym-mascot-style", "flat");
  await act(async () => void window.dispatchEvent(new StorageEvent("storage", { key: "vym-mascot-style" })));
  expect(shown()).toBe("flat, glossy");
});
