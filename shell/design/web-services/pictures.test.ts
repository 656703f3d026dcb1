import { mkdtempSync, rmSync, truncateSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, expect, test } from "vitest";
import { inlineWebPictures } from "../capture/inline-assets";
import { downloadPicture } from "./download-picture";
import { uploadPicture } from "./upload-picture";

const folder = mkdtempSync(join(tmpdir(), "pictures-"));
afterAll(() => rmSync(folder, { recursive: true }));

const PNG = { headers: { "content-type": "image/png; x=y" } };
const redirect = (location: string) => new Response(null, { status: 302, headers: { location } });

test.each<[string, Response, string]>([
  ["http://a/1.png", new Response("x", PNG), "not https"],
  ["https://a/1.png", redirect("http://a/2.png"), "not https"],
  ["https://a/1.png", redirect("https://a/1.png"), "redirects too often"],
  ["https://a/1.png", new Response("x", { status: 404 }), "could not be downloaded (404)"],
  ["https://a/1.svg", new Response("x", { headers: { "content-type": "image/svg+xml" } }), "not an image"],
])("refuses the picture %s with %o: %s", async (address, response, message) => {
  await expect(downloadPicture(address, async () => response)).rejects.toThrow(message);
});

test("an exported SVG contains its web pictures, and the notice names those that can't be downloaded", async () => {
  const image = (address: string) => `<image xlink:href="${address}"/>`;
  const addresses = ["https://a/1.svg?w=1&amp;h=2", "https://a/gone.png?w=1", "data:image/png;base64,eA=="];
  const exported = await inlineWebPictures(addresses.map(image).join(""), async (address) => {
    if (address.includes("gone")) throw new Error("gone");
    return `data:x"/><script>,${address}`;
  });
  expect(exported).toEqual({
    svg: ["data:x&quot;/&gt;&lt;script&gt;,https://a/1.svg?w=1&amp;h=2", ...addresses.slice(1)].map(image).join(""),
    missing: ["gone.png"],
  });
});

test("follows redirects over https, and stops a picture that never ends at 8 MiB", async () => {
  const fetchWithRedirect = async (address: string) =>
    address.endsWith("1.png") ? redirect("/2.png") : new Response("x", PNG);
  expect(await downloadPicture("HTTPS://a/1.png", fetchWithRedirect)).toEqual({
    data: btoa("x"),
    mimeType: "image/png",
  });

  let sent = 0;
  const endless = new ReadableStream({
    pull(controller) {
      controller.enqueue(new Uint8Array(2 ** 20));
      sent += 1;
    },
  });
  await expect(downloadPicture("https://a/1.png", async () => new Response(endless, PNG))).rejects.toThrow("too large");
  expect(sent).toBeLessThan(12);
});

test.each<[string, object | string, string]>([
  ["a link", { publicURL: "https://a/b", url: "https://no" }, "https://a/b"],
  ["the other field", { url: "HTTPS://a/b" }, "HTTPS://a/b"],
  ["plain http", { url: "http://a/b" }, "The upload gave no link"],
  ["no JSON", "<html>", "The upload gave no link"],
])("an upload that answers %s gives “%s”", async (_name, answer, expected) => {
  const file = join(folder, "photo.png");
  writeFileSync(file, "bytes");
  const text = typeof answer === "string" ? answer : JSON.stringify(answer);
  const given = await uploadPicture(file, "https://uploads", async (address, init) => {
    const form = await new Request(address, init).formData();
    const sent = form.get("file") as File;
    expect([sent.name, await sent.text()]).toEqual(["photo.png", "bytes"]);
    return new Response(text);
  }).catch((error) => error.message);
  expect(given).toBe(expected);
});

test("uploads exactly 15 MiB, and refuses one byte more", async () => {
  const file = join(folder, "large.png");
  writeFileSync(file, "");
  const upload = () => uploadPicture(file, "https://uploads", async () => Response.json({ url: "https://a/b" }));
  truncateSync(file, 15 * 2 ** 20);
  expect(await upload()).toBe("https://a/b");
  truncateSync(file, 15 * 2 ** 20 + 1);
  await expect(upload()).rejects.toThrow("That image is over 15 MB");
});
