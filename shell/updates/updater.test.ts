import { generateKeyPairSync } from "node:crypto";
import { appendFileSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync } from "node:fs";
import { writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { gzipSync } from "node:zlib";
import { Header } from "tar";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { stageUpdateForQuit } from "./start-updater";
import { ARCHIVE, MANIFEST, startTestFeed } from "./test-feed";
import { unpackRelease } from "./unpack-release";
import { Updater, type UpdaterOptions } from "./updater";

vi.mock(import("./unpack-release"), async (importOriginal) => ({
  unpackRelease: vi.fn((await importOriginal()).unpackRelease),
}));

let feed: Awaited<ReturnType<typeof startTestFeed>>;
let parent: string;
let manifest: Buffer;
const quit = vi.fn();

beforeEach(async () => {
  vi.spyOn(console, "warn").mockReturnValue();
  quit.mockClear();
  parent = mkdtempSync(join(tmpdir(), "updater-"));
  mkdirSync(join(parent, "orvane"));
  feed = await startTestFeed();
  manifest = feed.publish("1.0.1", archiveOf("1.0.1"));
});
afterEach(() => {
  feed.stop();
  rmSync(parent, { recursive: true });
});

function createUpdater(options: Partial<UpdaterOptions> = {}): Updater {
  const release = { version: "1.0.0", publicKey: feed.publicKey };
  return new Updater({
    release,
    isStoreBuild: false,
    installFolder: join(parent, "orvane"),
    feed: Promise.resolve(feed.url),
    quit,
    ...options,
  });
}

function archiveOf(version: string, extra?: { path: string; linkpath?: string }): Buffer {
  const tarEntry = ({ path, linkpath }: { path: string; linkpath?: string }, text = "") => {
    const blocks = Buffer.alloc(text ? 1024 : 512);
    new Header({
      path,
      size: text.length,
      mode: 0o644,
      type: linkpath ? "SymbolicLink" : "File",
      ...(linkpath && { linkpath }),
    }).encode(blocks);
    blocks.write(text, 512);
    return blocks;
  };
  const entries = [
    tarEntry({ path: "orvane/package.json" }, JSON.stringify({ version })),
    ...(extra ? [tarEntry(extra)] : []),
  ];
  return gzipSync(Buffer.concat([...entries, Buffer.alloc(1024)]));
}

/** Serves the signed manifest for the first request, and `second` for all later ones. */
function swapManifest(second: string): void {
  feed.files.set(MANIFEST, (response) => {
    feed.files.set(MANIFEST, Buffer.from(second));
    response.end(manifest);
  });
}

test("an update is checked, downloaded through a redirect and staged, and a check in between changes nothing", async () => {
  const updater = createUpdater();
  feed.files.set("mirror", archiveOf("1.0.1"));
  feed.files.set(ARCHIVE, (response) => response.writeHead(302, { location: "/mirror" }).end());
  const steps: string[] = [];
  updater.onState(({ status, percent }) => steps.push(`${status}${percent ?? ""}`));
  await updater.install();
  await updater.check();
  await updater.download();
  await updater.check();
  await updater.install(() => Promise.reject(new Error("Still running")));
  expect(steps).toEqual(["checking", "available", "downloading0", "downloading100", "downloaded", "installing"]);
  await vi.waitFor(() => expect(quit).toHaveBeenCalledOnce());
  expect(await updater.stageForQuit()).toEqual({ folder: join(parent, "orvane.update/orvane"), restart: true });
});

test.each<{ name: string; options?: Partial<UpdaterOptions>; change?: () => void; message: string }>([
  { name: "a checkout", options: { release: undefined }, message: "Updates apply to the installed app only." },
  { name: "a store build", options: { isStoreBuild: true }, message: "The Microsoft Store keeps this app up to date." },
  { name: "an older signed version", change: () => feed.publish("0.9.0", archiveOf("0.9.0")), message: "up-to-date" },
  { name: "an empty feed", change: () => feed.files.clear(), message: "No updates published for this platform yet." },
  {
    name: "an HTML page with status 200",
    change: () => feed.files.set(MANIFEST, (response) => response.setHeader("content-type", "text/HTML").end(manifest)),
    message: "No updates published for this platform yet.",
  },
])("$name leaves the updater idle", async ({ options, change, message }) => {
  change?.();
  expect(await createUpdater(options).check()).toMatchObject({ status: "idle", message });
});

test.each<{ name: string; step?: "download" | "install"; change: () => void; error: string }>([
  {
    name: "a changed manifest",
    change: () => manifest.write("2", "version: ".length),
    error: "signature did not verify",
  },
  {
    name: "another key",
    change: () => feed.publish("1.0.1", archiveOf("1.0.1"), generateKeyPairSync("ed25519").privateKey),
    error: "signature did not verify",
  },
  {
    name: "no signature",
    change: () => feed.files.delete(`${MANIFEST}.sig`),
    error: `no signature for ${MANIFEST} (404)`,
  },
  {
    name: "a swapped version",
    change: () => swapManifest(`${manifest}`.replace("1.0.1", "6.6.6")),
    error: "(1.0.1 signed, 6.6.6 read)",
  },
  {
    name: "a swapped hash",
    change: () => swapManifest(`${manifest}`.replace("sha512: ", "sha512: A")),
    error: "not the one in the signed manifest",
  },
  { name: "a feed that is down", change: () => feed.stop(), error: "ECONNREFUSED" },
  {
    name: "a cut manifest",
    change: () =>
      feed.files.set(MANIFEST, (response) => {
        response.setHeader("content-length", manifest.length).write("version", () => response.destroy());
      }),
    error: "cannot be reached",
  },
  {
    name: "a newer release",
    step: "download",
    change: () => feed.publish("1.0.2", archiveOf("1.0.2")),
    error: "(1.0.2 signed, 1.0.1 read)",
  },
  {
    name: "a changed archive",
    step: "download",
    change: () => feed.files.set(ARCHIVE, archiveOf("1.0.1").reverse()),
    error: "checksum",
  },
  {
    name: "a cut download",
    step: "download",
    change: () => feed.files.set(ARCHIVE, (response) => response.write("x", () => response.destroy())),
    error: "interrupted",
  },
  {
    name: "an archive changed on disk",
    step: "install",
    change: () => appendFileSync(join(parent, "orvane.update/update.tar.gz"), "x"),
    error: "checksum",
  },
  {
    name: "an entry with ..",
    change: () => feed.publish("1.0.1", archiveOf("1.0.1", { path: "orvane/../../evil" })),
    error: "unsafe entry",
  },
  {
    name: "a link",
    change: () => feed.publish("1.0.1", archiveOf("1.0.1", { path: "orvane/up", linkpath: "/etc" })),
    error: "unsafe entry",
  },
  {
    name: "an archive of another version",
    change: () => feed.publish("1.0.1", archiveOf("0.1.0")),
    error: "does not hold 1.0.1",
  },
])("$name is refused and leaves nothing behind", async ({ step = "check", change, error }) => {
  const updater = createUpdater();
  for (const operation of ["check", "download", "install"] as const) {
    if (operation === step) change();
    await updater[operation]();
  }
  expect(updater.state).toEqual({ status: "error", message: expect.stringContaining(error) });
  expect(await updater.stageForQuit()).toBeUndefined();
  expect(readdirSync(parent)).toEqual(["orvane"]);
});

test("an update that cannot be unpacked when the app quits leaves the reason for the next start", async () => {
  const updater = createUpdater();
  await updater.check();
  await updater.download();
  appendFileSync(join(parent, "orvane.update/update.tar.gz"), "damaged");
  expect(await stageUpdateForQuit(updater, parent)).toBeUndefined();
  expect(readFileSync(join(parent, "update-error.txt"), "utf8")).toContain("does not match its checksum");
});

test("a disk that fills up while an update is unpacked is named as the reason, and gets its space back", async () => {
  // The real function also rejects while it still writes other files.
  vi.mocked(unpackRelease).mockImplementationOnce(async (_archive, folder) => {
    const writing = setInterval(() => writeFile(join(folder, `${performance.now()}`), "").catch(() => {}));
    setTimeout(() => clearInterval(writing), 50);
    throw Object.assign(new Error("ENOSPC: no space left on device, write"), { code: "ENOSPC" });
  });
  const updater = createUpdater();
  await updater.check();
  await updater.download();
  await updater.install();
  expect(updater.state).toEqual({ status: "error", message: "the disk is full" });
  expect(readdirSync(parent)).toEqual(["orvane"]);
});

test("an installation that cannot be written fails before the download", async () => {
  const updater = createUpdater({ installFolder: join(parent, "missing/orvane") });
  await updater.check();
  expect((await updater.download()).message).toContain("Move the app to a folder that you can write to");
});
