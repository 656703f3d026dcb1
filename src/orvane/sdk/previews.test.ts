import { expect, test } from "vitest";
import { configureZendrel } from "./configuration";
import { parsePreviewUrl, previewAddress, proxyLocalUrl, proxyTargetFor, readLocalUrl } from "./previews";

const local = { sandboxId: "box", backendPort: 8008, apiBaseUrl: "http://127.0.0.1:8008/v1" };
const hosted = { sandboxId: "box", backendPort: 443, apiBaseUrl: "https://api.example.com/v1/" };

test.each([
  [3000, "docs", hosted, "https://api.example.com/v1/p/box/3000/docs"],
  [5173, "/", local, "http://p5173-box.localhost:8008/"],
  [3000, "/", { ...local, sandboxId: " " }, "http://localhost:3000/"],
])("port %i with path %s maps to its preview URL", (port, path, target, address) => {
  expect(previewAddress(port, path, target)).toBe(address);
  if (target.sandboxId.trim()) expect(parsePreviewUrl(address)).toMatchObject({ port, sandboxId: "box" });
});

test.each([
  ["(http://localhost:5173/app).", 5173, "/app"],
  ["[my site](http://127.0.0.1:3000/x?y=1)", 3000, "/x?y=1"],
  ["http://localhost:8000/proxy/3000/x?y=1", 3000, "/x?y=1"],
  ["http://localhost:8000/proxy/99999/x", 8000, "/proxy/99999/x"],
  ["http://localhost:3000/a%5D(http://b)", 3000, "/a"],
  ["http://p3000-box.localhost:8008/x", 3000, "/x"],
])("%s is port %i, path %s", (text, port, path) => {
  expect(readLocalUrl(text)).toMatchObject({ port, path });
});

test.each(["", "no address", "http://localhost/x", "https://example.com:3000/"])("%s is not a local URL", (text) => {
  expect(readLocalUrl(text)).toBeUndefined();
  expect(proxyLocalUrl(text, local)).toBe(text);
});

test.each([
  ["http://localhost:3000/settingsx", "http://p3000-box.localhost:8008/settingsx"],
  ["http://localhost:3000/settings", "http://localhost:3000/settings"],
  ["http://localhost:4096/", "http://localhost:4096/"],
  ["http://localhost:8000/api", "http://localhost:8000/api"],
  ["http://p3000-old.localhost:1/x", "http://p3000-box.localhost:8008/x"],
])("%s is rewritten to %s", (text, shown) => {
  expect(proxyLocalUrl(text, local)).toBe(shown);
});

test("outside a browser the backend URL must be absolute", () => {
  configureZendrel({ backendUrl: "/api" });
  expect(() => proxyTargetFor("box")).toThrow('must be an absolute URL outside the browser (got "/api")');
});
