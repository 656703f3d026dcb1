import { IDBFactory } from "fake-indexeddb";
import { beforeEach, expect, test, vi } from "vitest";
import { readStoredImage, storeImage } from "./image-store";

beforeEach(() => {
  const texts = new Map<string, string>();
  const storage = {
    getItem: (key: string) => texts.get(key),
    setItem: (key: string, text: string) => texts.set(key, text),
  };
  vi.stubGlobal("localStorage", storage);
  vi.stubGlobal("indexedDB", new IDBFactory());
});

/** A fake image that reports this size without containing the data. */
function image(megabytes: number): Blob {
  return Object.defineProperty(new Blob(["x"], { type: "image/png" }), "size", { value: megabytes * 1024 * 1024 });
}

async function storedOf(names: readonly string[]): Promise<readonly string[]> {
  const images = await Promise.all(names.map((name) => readStoredImage(`/api/attachments/${name}`)));
  return names.filter((_, index) => images[index]);
}

test("stores uploads and evicts the oldest when over budget", async () => {
  const names = Array.from({ length: 12 }, (_, index) => `${index}.png`);
  for (const name of names) await storeImage(`/api/attachments/${name}`, image(18));
  expect(await storedOf(names)).toEqual(names.slice(1));
  await storeImage("/api/attachments/large.png", image(21));
  await storeImage("/api/threads/t/messages/m/file?path=a.png", image(1));
  expect(await storedOf([...names, "large.png"])).toEqual(names.slice(1));
  expect(await readStoredImage("/api/threads/t/messages/m/file?path=a.png")).toBeUndefined();
});

test("keeps the images if the browser loses localStorage changes when the computer is shut down", async () => {
  await storeImage("/api/attachments/a.png", image(1));
  localStorage.setItem("orvanebot.images.order.v1", "");
  await storeImage("/api/attachments/b.png", image(1));
  expect(await storedOf(["a.png", "b.png"])).toEqual(["a.png", "b.png"]);
});

test("stores screenshots of This PC, so that they appear while the bot's computer sleeps", async () => {
  const url = "/api/computer-screens/screen-1-1.jpg?thread=t";
  await storeImage(url, image(1));
  expect(await readStoredImage(url)).toBeInstanceOf(Blob);
});

test("works without IndexedDB", async () => {
  vi.stubGlobal("indexedDB", undefined);
  await storeImage("/api/attachments/a.png", image(1));
  expect(await readStoredImage("/api/attachments/a.png")).toBeUndefined();
});
