import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { fakePlatform, json, type SentRequest } from "../fake-platform";
import { sandboxFiles } from "./files";
import { uploadTimeoutMs } from "./uploads";

const onAsleep = vi.fn();
const files = sandboxFiles(async () => "https://platform.test/v1/p/box/8000", onAsleep);

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

/** A fake sandbox whose files are in `disk`. `shouldFail` selects the calls that return an error. */
function fakeSandbox(disk: Record<string, string>, shouldFail: (route: string, from: string) => boolean = () => false) {
  const respond = async ({ method, path, body }: SentRequest) => {
    const route = `${method} ${path.replace("/p/box/8000", "")}`;
    if (body instanceof FormData) {
      const target = `${body.get("path")}/${body.get("filename")}`;
      disk[target] = await (body.get("file") as File).text();
      return json([{ path: target.replace("/workspace/", ""), size: disk[target]?.length }]);
    }
    const { from = "", to = "", path: removed = "" } = (body ?? {}) as Record<string, string>;
    if (shouldFail(route, from)) return json({ error: "disk is full" }, 500);
    if (route === "POST /file/rename") {
      if (!(from in disk)) return json({ error: "no such file" }, 404);
      disk[to] = disk[from] ?? "";
      delete disk[from];
    }
    if (route === "DELETE /file") delete disk[removed];
    if (route === "GET /file?path=.") {
      const names = Object.keys(disk).map((path) => path.replace("/workspace/", ""));
      return json(
        names.map((name) => ({
          name,
          path: name,
          absolute: `/workspace/${name}`,
          type: disk[`/workspace/${name}`] === "(folder)" ? "directory" : "file",
        })),
      );
    }
    return json({});
  };
  return fakePlatform(respond);
}

test.each([
  ["/workspace", "."],
  ["/workspace/src", "src"],
  ["/tmp/x", "/tmp/x"],
  ["/etc/x", "etc/x"],
  ["a #%.txt", "a #%.txt"],
])("%s is requested as %s", async (path, sent) => {
  const { requests } = fakePlatform(() => json([]));
  await files.list(path);
  expect(new URL(`https://x${requests[0]?.path}`).searchParams.get("path")).toBe(sent);
});

test("write replaces or creates a file and leaves no temporary files", async () => {
  const disk = { "/workspace/a.md": "old" };
  const { requests } = fakeSandbox(disk);
  expect(await files.write("a.md", "newer")).toEqual({ path: "/workspace/a.md", bytes: 5 });
  await files.create("/b.txt");
  expect(disk).toEqual({ "/workspace/a.md": "newer", "/workspace/b.txt": "" });
  // There must be no attempt to rename the missing file, because browsers would log its failure as an error.
  expect(requests.map(({ body }) => body)).not.toContainEqual(expect.objectContaining({ from: "/workspace/b.txt" }));
});

test("a failed write preserves the old file", async () => {
  const disk = { "/workspace/a.md": "old" };
  fakeSandbox(
    disk,
    (route, from) => route === "POST /file/rename" && from.includes(".zendrel-write-") && !from.includes("backup"),
  );
  await expect(files.write("a.md", "newer")).rejects.toThrow("disk is full");
  expect(disk).toEqual({ "/workspace/a.md": "old" });
});

test("write rejects a folder or a path without a file name", async () => {
  const disk = { "/workspace/notes": "(folder)" };
  fakeSandbox(disk);
  for (const path of ["notes", "", "///", "/tmp/"]) {
    await expect(files.write(path, "x")).rejects.toMatchObject({ code: "INVALID_PATH" });
  }
  expect(disk).toEqual({ "/workspace/notes": "(folder)" });
});

test("an upload is retried on transient errors, but not on a client error", async () => {
  const stored = [{ path: "a", size: 1 }];
  const { requests } = fakePlatform(
    () => json({}, 503),
    () => new TypeError("network is down"),
    () => json(stored),
    () => json({ data: { message: "name is too long" } }, 400),
  );
  const upload = files.upload(new Blob(["x"]), "uploads", "a");
  await vi.advanceTimersByTimeAsync(400 + 1200);
  expect(await upload).toEqual(stored);
  await expect(files.upload(new Blob(["x"]), "uploads", "a")).rejects.toThrow("Upload failed (400): name is too long");
  expect(requests).toHaveLength(4);
});

test("a file request to a sleeping sandbox calls onAsleep", async () => {
  fakePlatform(() => json({ error: "asleep" }, 503));
  onAsleep.mockClear();
  await expect(files.list(".")).rejects.toMatchObject({ status: 503, message: "asleep" });
  expect(onAsleep).toHaveBeenCalledOnce();
});

test.each([
  [0, 30_000],
  [25_600_000, 130_000],
  [1_000_000_000, 900_000],
])("the upload timeout for %i bytes is %i ms", (size, limit) => {
  expect(uploadTimeoutMs(size)).toBe(limit);
});

test("readBlob falls back to base64 when the runtime has no raw route", async () => {
  fakePlatform(({ path }) =>
    path.includes("/raw")
      ? new Response("<html>", { headers: { "content-type": "text/html" } })
      : json({ type: "binary", content: "/wA=", encoding: "base64", mimeType: "image/png" }),
  );
  const blob = await files.readBlob("a.png");
  expect([blob.type, ...new Uint8Array(await blob.arrayBuffer())]).toEqual(["image/png", 255, 0]);
});
