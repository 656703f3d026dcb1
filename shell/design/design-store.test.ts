import fs from "node:fs";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { setImmediate as nextTurn, setTimeout as sleep } from "node:timers/promises";
import { pathToFileURL } from "node:url";
import { normalizeArtboard } from "@shared/design/artboard";
import { allArtboards, serializeManifest } from "@shared/design/manifest";
import { replaceFile } from "@shared/files/atomic-write";
import { afterEach, beforeEach, expect, test } from "vitest";
import { createDesignStore, type DesignStore } from "./design-store";

let home: string;
let folder: string;
let store: DesignStore;

const path = (name: string) => join(folder, "design", name);
const readDesignFile = (name: string) => fs.readFileSync(path(name), "utf8");
const manifestOf = (...ids: string[]) => ({ pages: [{ id: "page", artboards: ids.map((id) => ({ id })) }] });
const boardIds = async () => allArtboards((await store.open(folder)).manifest).map(({ id }) => id);

function writeDesignFile(file: string, text: string): void {
  fs.mkdirSync(dirname(file), { recursive: true });
  fs.writeFileSync(file, text);
}

/** Starts watching, and returns the array that collects the reported files. */
async function watchFolder(): Promise<string[]> {
  const reported: string[] = [];
  await store.watch(folder, ({ files }) => reported.push(...files));
  return reported;
}

beforeEach(async () => {
  home = fs.realpathSync(fs.mkdtempSync(join(tmpdir(), "orvane-design-")));
  folder = join(home, "shop");
  writeDesignFile(path("design.json"), serializeManifest(manifestOf("home")));
  writeDesignFile(path("artboards/home.json"), '{"id":"root"}');
  store = createDesignStore({ userDataDir: join(home, "data") });
  await store.adopt(folder);
});

afterEach(async () => {
  await store.unwatch();
  fs.rmSync(home, { recursive: true });
});

test("only a folder without a design gets the starter, and its own README stays", async () => {
  await expect(store.adopt(path(""))).rejects.toThrow("Choose the folder “shop”, which contains it.");
  expect(fs.readdirSync(path("")).sort()).toEqual(["artboards", "design.json"]);
  folder = join(home, "new");
  writeDesignFile(path("README.md"), "mine");
  const { artboards, errors } = await store.open(await store.adopt(folder));
  expect(Object.values(artboards)).toMatchObject([{ name: "Zoravar", children: [{ id: "title" }, { id: "body" }] }]);
  expect([errors, readDesignFile("README.md")]).toEqual([{}, "mine"]);
  expect(fs.statSync(path("design.json")).mode).toBe(fs.statSync(path("README.md")).mode);
});

test("a design that another running app is saving is read after the last file of the save", async () => {
  writeDesignFile(path("design.json"), serializeManifest(manifestOf("kit", "home")));
  writeDesignFile(path("artboards/kit.json"), '{"id":"root"}');
  const save = (board: string, name: string) =>
    replaceFile(path(`artboards/${board}.json`), JSON.stringify({ id: "root", name }));
  await save("kit", "New");
  const [{ artboards }] = await Promise.all([store.open(folder), sleep(20).then(() => save("home", "New"))]);
  expect(artboards).toMatchObject({ kit: { name: "New" }, home: { name: "New" } });
});

test("an edit after another program has deleted the open design writes all of it again", async () => {
  const children = [{ id: "title", text: "About us" }];
  writeDesignFile(path("design.json"), serializeManifest(manifestOf("home", "about")));
  writeDesignFile(path("artboards/about.json"), JSON.stringify({ id: "root", children }));
  writeDesignFile(path("tokens.css"), ":root { --ink: red; }");
  const { manifest } = await store.open(folder);
  for (const edit of [
    () => store.writeArtboard(folder, "home", { id: "root", style: { color: "red" } }),
    () => store.writeManifest(folder, manifest),
  ]) {
    fs.rmSync(path(""), { recursive: true });
    await edit();
    const design = await store.open(folder);
    expect(design).toMatchObject({ manifest, errors: {}, tokens: ":root { --ink: red; }" });
    expect(design.artboards).toMatchObject({ home: { style: { color: "red" } }, about: { children } });
  }

  fs.rmSync(path(""), { recursive: true });
  const edit = store.writeArtboard(folder, "home", { id: "root" });
  while (!fs.existsSync(path("artboards/home.json"))) await nextTurn();
  writeDesignFile(path("design.json"), serializeManifest({ ...manifest, name: "Theirs" })); // as Git does
  await edit;
  expect((await store.open(folder)).manifest).toMatchObject({ name: "Theirs" });

  fs.rmSync(path(""), { recursive: true });
  await store.adopt(folder); // The user picks the folder again, to start afresh.
  expect(await boardIds()).not.toContain("home");
});

test("a board that an agent saved while the editor changed it keeps both changes", async () => {
  const board = (text: string, color?: string, left?: string) => {
    const style = { ...(color && { color }), ...(left && { left }) };
    return { id: "root", children: [{ id: "title", type: "text", text, style }] };
  };
  const title = () => JSON.parse(readDesignFile("artboards/home.json")).children[0];
  await store.writeArtboard(folder, "home", board("Old"));
  await store.open(folder);

  writeDesignFile(path("artboards/home.json"), JSON.stringify(board("Old", "red")));
  await store.writeArtboard(folder, "home", board("Old", undefined, "5px"));
  expect(title().style).toEqual({ color: "red", left: "5px" });
  writeDesignFile(path("artboards/home.json"), JSON.stringify(board("New", "red", "5px")));
  await store.writeArtboard(folder, "home", board("Old", undefined, "9px"));
  expect(title()).toMatchObject({ text: "New", style: { color: "red", left: "9px" } });

  const { boardEdits } = await store.open(folder);
  expect(boardEdits?.home?.after.children).toMatchObject([{ text: "New", style: { color: "red" } }]);
  fs.renameSync(path("artboards"), path("moved"));
  fs.symlinkSync(path("moved"), path("artboards"));
  await expect(store.writeArtboard(folder, "home", board("Old"))).rejects.toThrow("link");
  fs.rmSync(path("artboards"));
  fs.renameSync(path("moved"), path("artboards"));
  await store.writeArtboard(folder, "home", board("Old"));
  expect(title()).toMatchObject({ text: "Old", style: {} });
});

test("what an agent saves while the editor's save is on its way to the disk is kept beside it", async () => {
  const board = (...texts: string[]) => ({
    id: "root",
    children: texts.map((text, index) => ({ id: `text-${index}`, type: "text", text })),
  });
  const tokens = (ink: string, brand: string) => `:root {\n  --ink: ${ink};\n  --brand: ${brand};\n}\n`;
  /** Writes a file as the agent does, once the editor's save of it has begun. */
  const saveMeanwhile = async (saving: Promise<unknown>, file: string, text: string) => {
    while (!fs.readdirSync(dirname(path(file))).some((name) => name.endsWith(".tmp"))) await nextTurn();
    writeDesignFile(path(file), text);
    await saving;
  };
  writeDesignFile(path("tokens.css"), tokens("black", "black"));
  await store.writeArtboard(folder, "home", board("one", "two"));
  await store.open(folder);

  const boardSaved = store.writeArtboard(folder, "home", board("user", "two"));
  await saveMeanwhile(boardSaved, "artboards/home.json", JSON.stringify(board("one", "agent")));
  const texts = JSON.parse(readDesignFile("artboards/home.json")).children.map(({ text }: { text: string }) => text);
  expect(texts).toEqual(["user", "agent"]);

  const manifestSaved = store.writeManifest(folder, manifestOf("home", "ours"));
  await saveMeanwhile(manifestSaved, "design.json", serializeManifest(manifestOf("home", "theirs")));
  await saveMeanwhile(store.writeTokens(folder, tokens("red", "black")), "tokens.css", tokens("black", "blue"));
  expect(await boardIds()).toEqual(["home", "ours", "theirs"]);
  expect(readDesignFile("tokens.css")).toBe(tokens("red", "blue"));

  // A change of a board's HTML page, or a new page, arrives through the mirror.
  const edited = store.withFolder(folder, (design) =>
    design.editBoard("home", (tree) => ({ ...tree, style: { color: "red" } })),
  );
  await saveMeanwhile(edited, "artboards/home.json", JSON.stringify(board("user", "agent", "new")));
  expect(JSON.parse(readDesignFile("artboards/home.json"))).toMatchObject({
    style: { color: "red" },
    children: [{ text: "user" }, { text: "agent" }, { text: "new" }],
  });
  const added = store.withFolder(folder, (design) =>
    design.addBoard({ id: "page", name: "Page", width: 800, height: 600 }, normalizeArtboard(board("page"))),
  );
  await saveMeanwhile(added, "design.json", serializeManifest(manifestOf("home", "ours", "theirs", "late")));
  expect(await boardIds()).toEqual(["home", "ours", "theirs", "late", "page"]);
});

test("the editor's save keeps an agent's save and a later change of the board's HTML page", async () => {
  const board = (style: object) => ({ id: "root", style, children: [] });
  await store.writeArtboard(folder, "home", board({}));
  await store.open(folder);
  writeDesignFile(path("artboards/home.json"), JSON.stringify(board({ color: "red" })));
  await store.withFolder(folder, (design) =>
    design.editBoard("home", (tree) => ({ ...tree, style: { ...tree.style, left: "5px" } })),
  );
  await store.writeArtboard(folder, "home", board({ top: "1px" }));
  expect(JSON.parse(readDesignFile("artboards/home.json")).style).toEqual({ color: "red", left: "5px", top: "1px" });
});

test("a save does not replace a file in which Git has found a conflict", async () => {
  const { manifest } = await store.open(folder);
  const conflict = '<<<<<<< HEAD\n{"id":"root"}\n=======\n{"id":"root","name":"Theirs"}\n>>>>>>> theirs\n';
  for (const file of ["design.json", "artboards/home.json"]) writeDesignFile(path(file), conflict);
  await expect(store.writeManifest(folder, manifest)).rejects.toThrow("design.json has a merge conflict");
  await expect(store.writeArtboard(folder, "home", { id: "root" })).rejects.toThrow("home.json has a merge conflict");
  expect([readDesignFile("design.json"), readDesignFile("artboards/home.json")]).toEqual([conflict, conflict]);
});

test("the first change of a board whose layers have no valid ids is saved", async () => {
  writeDesignFile(
    path("artboards/home.json"),
    '{"id":"Home","children":[{"text":"Old"},{"id":"heroTitle","text":"Hi"}]}',
  );
  const { artboards } = await store.open(folder);
  await store.writeArtboard(folder, "home", JSON.parse(JSON.stringify(artboards.home).replace("Old", "New")));
  expect(JSON.parse(readDesignFile("artboards/home.json")).children).toMatchObject([{ text: "New" }, { text: "Hi" }]);
});

test("after a restart, only the last eight designs that still exist can be reopened", async () => {
  const others = Array.from({ length: 8 }, (_, index) => join(home, `other-${index}`));
  for (const other of others) await store.adopt(fs.mkdirSync(other, { recursive: true }) ?? other);
  const [oldest = "", deleted = "", ...rest] = others;
  fs.rmSync(deleted, { recursive: true });

  store = createDesignStore({ userDataDir: join(home, "data") });
  await expect(store.open(oldest)).rejects.toThrow("Open that folder from Design mode first");
  await expect(store.open(deleted)).rejects.toThrow("That design folder no longer exists");
  await expect(store.open("shop")).rejects.toThrow("That design folder is invalid");
  await expect(store.reopen(folder)).rejects.toThrow("That design is not in your recent designs");
  expect((await store.open(await store.reopen(oldest))).name).toBe("other-0");
  const recent = [oldest, ...rest.reverse()];
  expect(await store.recent()).toEqual(recent);

  let userId: string | undefined = "ann"; // The first account takes over the list that was stored before lists were kept per account.
  store = createDesignStore({ userDataDir: join(home, "data"), userId: () => userId });
  expect(await store.recent()).toEqual(recent);
  userId = "ben";
  expect(await store.recent()).toEqual([]);
  await expect(store.reopen(oldest)).rejects.toThrow("That design is not in your recent designs");
  userId = undefined;
  await store.reopenForAgents(oldest); // An agent connects before anybody has signed in.
  userId = "cat";
  expect(await store.recent()).toEqual([]);
  userId = "ann";
  expect(await store.recent()).toEqual(recent);
});

test("missing, broken and oversized boards open with their errors", async () => {
  writeDesignFile(path("design.json"), serializeManifest(manifestOf("home", "constructor", "broken", "huge")));
  writeDesignFile(path("artboards/broken.json"), "{");
  writeDesignFile(path("artboards/huge.json"), " ".repeat(2 * 1024 * 1024 + 1));
  const { artboards, errors } = await store.open(folder);
  expect(Object.values(artboards)).toMatchObject([{ id: "root" }, null, null, null]);
  expect(errors).toEqual({
    constructor: "The artboard file is missing",
    broken: "The artboard file is not valid JSON",
    huge: "huge.json is too large to open",
  });
});

test("an error of the file system is explained", async () => {
  fs.mkdirSync(path("artboards/taken.json"));
  await expect(store.writeArtboard(folder, "taken", { children: [] })).rejects.toThrow("A folder has that name");
});

test("refuses what it could not read back whole, and leaves the files alone", async () => {
  const textLayers = (count: number, text: string) => ({ children: Array.from({ length: count }, () => ({ text })) });
  for (const tree of [textLayers(5000, ""), textLayers(200, "x".repeat(20_000))]) {
    await expect(store.writeArtboard(folder, "home", tree)).rejects.toThrow("That artboard is too large to save");
  }
  await expect(store.writeArtboard(folder, "../design", {})).rejects.toThrow("That artboard id is invalid");
  await expect(store.writeTokens(folder, "é".repeat(262_145))).rejects.toThrow("Those tokens are too large to save");
  await expect(store.writeTokens(folder, "<Script")).rejects.toThrow("tokens.css can only hold CSS");
  expect(readDesignFile("artboards/home.json")).toBe('{"id":"root"}');
  expect(fs.readdirSync(path("")).sort()).toEqual(["artboards", "design.json"]);
});

test("never writes, deletes or reads an asset through a link", async () => {
  const outside = join(home, "outside", "secret.png");
  writeDesignFile(outside, "secret");
  fs.symlinkSync(dirname(outside), path("assets"));
  fs.symlinkSync(outside, path("artboards/linked.json"));

  const linkedFile = "design/artboards/linked.json is a link to another file";
  await expect(store.writeArtboard(folder, "linked", {})).rejects.toThrow(linkedFile);
  await expect(store.deleteArtboard(folder, "linked")).rejects.toThrow(linkedFile);
  await expect(store.writeAsset(folder, "a.png", Uint8Array.of(1))).rejects.toThrow("design/assets is a link");
  await expect(store.readAsset(folder, "assets/secret.png")).rejects.toThrow("design/assets is a link");
  await expect(store.readAsset(folder, "assets/../../../outside/secret.png")).rejects.toThrow("not in this design's");
  for (const location of ["design/assets/secret.png", "../outside/secret.png", outside]) {
    await expect(store.readImage(folder, location)).rejects.toThrow("That image is not in this design's folder");
  }
  expect(fs.readdirSync(dirname(outside))).toEqual(["secret.png"]);
});

test("images stored at once get safe, distinct names, and equal bytes share a file", async () => {
  const sources = await Promise.all(
    [1, 2, 1].map((byte) => store.writeAsset(folder, "Ünïcode photo!.PNG", Uint8Array.of(byte))),
  );
  expect(sources).toEqual(["assets/n-code-photo.png", "assets/n-code-photo-2.png", "assets/n-code-photo.png"]);
  expect(await store.readAsset(folder, sources[1])).toBe("data:image/png;base64,Ag==");
  writeDesignFile(path("assets/50% off (1).png"), "sale");
  expect(await store.readAsset(folder, "assets/50%25%20off%20%281%29.png")).toBe("data:image/png;base64,c2FsZQ==");
  await expect(store.writeAsset(folder, "notes.txt", Uint8Array.of(1))).rejects.toThrow("That file is not a PNG");
  await expect(store.writeAsset(folder, "a.png", new Uint8Array(16_000_000))).rejects.toThrow("up to 15 MB");
});

test("finds an agent's picture by each way of naming it", async () => {
  const picture = join(folder, "images", "red car.jpg");
  const attachment = join(home, "havrel-attachments-1", `${"a".repeat(64)}.jpg`);
  for (const file of [picture, attachment]) writeDesignFile(file, "car");
  for (const location of ["images/red car.jpg", "shop/images/red%20car.jpg", pathToFileURL(picture).href, attachment]) {
    expect(await store.readImage(folder, location)).toBe("data:image/jpeg;base64,Y2Fy");
  }
  writeDesignFile(join(folder, "50% off.png"), "sale");
  for (const location of ["50% off.png", "50%25%20off.png"]) {
    expect(await store.readImage(folder, location)).toBe("data:image/png;base64,c2FsZQ==");
  }
  // On Windows, a path that starts with two slashes refers to another computer, which must not be contacted.
  await expect(store.readImage(folder, `/${attachment}`)).rejects.toThrow("That image is not in this design's folder");
});

test("reports only what others changed, also when they go back to the text that it wrote", async () => {
  writeDesignFile(path("assets/1.png"), "red");
  const reported = await watchFolder();
  await store.writeArtboard(folder, "home", { id: "root" });
  await store.deleteArtboard(folder, "never-written");
  const saved = readDesignFile("artboards/home.json");
  for (const file of [".history/1.json", ".attachments/1.png"]) writeDesignFile(path(file), "{}");
  writeDesignFile(path("tokens.css"), ":root {}");
  await expect.poll(() => reported).toEqual(["tokens.css"]);

  for (const [file, text] of [
    ["artboards/home.json", "{"],
    ["artboards/home.json", saved],
    ["assets/1.png", "blue"],
  ] as const) {
    reported.length = 0;
    writeDesignFile(path(file), text);
    await expect.poll(() => reported).toEqual([file]);
  }
});

test("goes on watching after the design's folder was removed and put back", async () => {
  const reported = await watchFolder();
  fs.cpSync(folder, `${folder}-copy`, { recursive: true });
  fs.rmSync(folder, { recursive: true });
  await expect.poll(() => reported).toContain("design.json");
  reported.length = 0;
  fs.renameSync(`${folder}-copy`, folder);
  await expect.poll(() => reported).toContain("artboards");
  writeDesignFile(path("artboards/new.json"), "{}");
  await expect.poll(() => reported).toContain("artboards/new.json");
});

test("keeps the tokens that another program changed until the editor has seen them", async () => {
  const tokens = (...declarations: string[]) => `:root {\n${declarations.map((text) => `  ${text};\n`).join("")}}\n`;
  writeDesignFile(path("tokens.css"), tokens("--ink: black", "--old: 1px"));
  await store.open(folder);
  writeDesignFile(path("tokens.css"), `/* Brand */\n${tokens("--ink: black", "--old: 1px", "--brand: blue")}`);
  const reported = await watchFolder();
  await store.writeTokens(folder, tokens("--ink: red"));
  await store.writeTokens(folder, tokens("--ink: green"));
  expect(readDesignFile("tokens.css")).toBe(`/* Brand */\n${tokens("--ink: green", "--brand: blue")}`);
  await expect.poll(() => reported).toContain("tokens.css");
  expect((await store.open(folder)).tokens).toContain("--brand");
  await store.writeTokens(folder, tokens("--ink: green"));
  expect(readDesignFile("tokens.css")).toBe(tokens("--ink: green"));
});

test("keeps a board that another program added until the editor has seen it", async () => {
  await store.open(folder);
  writeDesignFile(path("design.json"), serializeManifest(manifestOf("home", "theirs")));
  const reported = await watchFolder();
  await store.writeManifest(folder, manifestOf("home", "ours"));
  await store.writeManifest(folder, manifestOf("ours"));
  await expect.poll(() => reported).toContain("design.json");
  expect(await boardIds()).toEqual(["ours", "theirs"]);
  await store.writeManifest(folder, manifestOf("ours"));
  expect(await boardIds()).toEqual(["ours"]);
});
