import fs from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { parseArtboard, serializeArtboard } from "@shared/design/artboard";
import { allArtboards, parseManifest, serializeManifest } from "@shared/design/manifest";
import { afterEach, beforeEach, expect, test } from "vitest";
import { createDesignStore, type DesignStore } from "../design-store";
import type { CapturePage } from "./board-previews";
import { createDesignMirrors, type DesignMirrors } from "./design-mirrors";

let home: string;
let folder: string;
let store: DesignStore;
let mirrors: DesignMirrors;
let capture: CapturePage;

const path = (name: string) => join(folder, "design", name);
const page = (name: string) => join(folder, ".orvane/canvas/design", name);
const readPage = (name: string) => fs.readFileSync(page(name), "utf8");
const readBoard = (id: string) => parseArtboard(fs.readFileSync(path(`artboards/${id}.json`), "utf8"));
const boards = () => allArtboards(parseManifest(fs.readFileSync(path("design.json"), "utf8")));
const writeBoard = (id: string, text: string) => {
  const children = [
    { id: "title", name: "Main title", text, locked: true },
    { id: "draft", text: "Hidden", hidden: true },
  ];
  fs.writeFileSync(path(`artboards/${id}.json`), serializeArtboard({ id: "root", children }));
};

function writeManifest(...ids: string[]): void {
  const artboards = ids.map((id, index) => ({ id, x: index * 900, width: 800, height: 600 }));
  fs.writeFileSync(path("design.json"), serializeManifest({ pages: [{ id: "page", artboards }] }));
}

async function startMirrors(): Promise<void> {
  store = createDesignStore({ userDataDir: join(home, "data") });
  const fonts = Promise.resolve({ fontStylesheetUrl: "", fontFilesUrl: "" });
  mirrors = createDesignMirrors({ store, fonts, capture: (request) => capture(request), log: () => {} });
  await store.adopt(folder);
}

beforeEach(async () => {
  home = fs.realpathSync(fs.mkdtempSync(join(tmpdir(), "orvane-mirror-")));
  folder = join(home, "shop");
  fs.mkdirSync(path("artboards"), { recursive: true });
  writeManifest("home", "about");
  writeBoard("home", "Welcome home");
  writeBoard("about", "About us");
  capture = async ({ html }) => ({ png: Buffer.from(html), layout: "PROBLEMS" });
  await startMirrors();
});

afterEach(async () => {
  await mirrors.stopAll();
  fs.rmSync(home, { recursive: true, maxRetries: 5 }); // A preview may still be being written.
});

test("one changed word of a page changes that text only, and an added page becomes a board", async () => {
  await mirrors.start(folder);
  const before = readBoard("home");
  fs.writeFileSync(page("home.html"), readPage("home.html").replace("Welcome", "Hello"));
  await expect.poll(() => readBoard("home").children?.[0]?.text).toBe("Hello home");
  const [title, ...others] = before.children ?? [];
  expect(readBoard("home")).toEqual({ ...before, children: [{ ...title, text: "Hello home" }, ...others] });

  fs.writeFileSync(page("Pricing.html"), "<body><h1>Prices</h1></body>");
  await expect.poll(() => boards().length).toBe(3);
  const added = boards()[2];
  expect(added).toMatchObject({ name: "Pricing", x: 1780, width: 1280, height: 800 });
  await expect.poll(() => fs.existsSync(page("Pricing.html"))).toBe(false);
  expect(readPage(`${added?.id}.html`)).toContain("Prices</h1>");

  await mirrors.stopAll();
  await startMirrors();
  await mirrors.start(folder);
  expect(boards()).toHaveLength(3);
});

test("a page that gets its earlier text back, as from a backup, changes its board back", async () => {
  await mirrors.start(folder);
  const original = readPage("home.html");
  for (const [text, title] of [
    [original.replace("Welcome", "Hello"), "Hello home"],
    [original, "Welcome home"],
  ] as const) {
    fs.writeFileSync(page("home.html"), text);
    await expect.poll(() => readBoard("home").children?.[0]?.text).toBe(title);
    await expect.poll(() => readPage("home.html")).toContain(title);
  }
});

test("a deleted board takes its page and previews along, also when that happened while the mirror was off", async () => {
  const files = ["about.html", "previews/about.png", "previews/about.txt"];
  await mirrors.view(folder, ["home", "about"]);
  expect(files.map((file) => fs.existsSync(page(file)))).toEqual([true, true, true]);
  await mirrors.stopAll();
  writeManifest("home");
  await startMirrors();
  await mirrors.start(folder);
  expect(files.map((file) => fs.existsSync(page(file)))).toEqual([false, false, false]);
  expect(boards()).toHaveLength(1);
  expect(JSON.parse(readPage("canvas.json")).artboards).toHaveLength(1);
});

test("a page that was changed while the mirror was off changes its board, unless that has changed as well", async () => {
  await mirrors.start(folder);
  await mirrors.stopAll();
  for (const id of ["home", "about"]) fs.writeFileSync(page(`${id}.html`), readPage(`${id}.html`).replace("us", "you"));
  fs.writeFileSync(page("home.html"), readPage("home.html").replace("Welcome", "Hello"));
  fs.writeFileSync(page("about.html"), readPage("about.html").replace("About us", "Ask us"));
  writeBoard("about", "All about us");
  await startMirrors();
  await mirrors.start(folder);
  expect(["home", "about"].map((id) => readBoard(id).children?.[0]?.text)).toEqual(["Hello home", "All about us"]);
  expect(readPage("about.html")).toContain("All about us");
});

test("a page that is empty, half-written or has a merge conflict leaves its board as it is", async () => {
  await mirrors.start(folder);
  const [board, full] = [readBoard("home"), readPage("home.html")];
  const conflict = full.replace(/^.*Welcome.*$/m, "<<<<<<< HEAD\n$&\n=======\n<p>Hello</p>\n>>>>>>> other");
  for (const text of ["", full.slice(0, full.indexOf("</body>")), conflict]) {
    fs.writeFileSync(page("home.html"), text);
    await expect.poll(() => readPage("home.html")).toBe(full);
    expect(readBoard("home")).toEqual(board);
  }
  fs.writeFileSync(path("artboards/home.json"), "{ broken");
  fs.writeFileSync(page("home.html"), full.replace("Welcome", "Hello"));
  expect(await mirrors.view(folder, ["home"])).toEqual([{ id: "home", png: null, layout: null }]);
  expect(fs.readFileSync(path("artboards/home.json"), "utf8")).toBe("{ broken");
});

test("a page and its board that change in the same moment keep both changes", async () => {
  await store.open(folder);
  await mirrors.start(folder);
  const board = readBoard("home");
  fs.writeFileSync(page("home.html"), readPage("home.html").replace("Welcome", "Hello"));
  await mirrors.view(folder, ["home"]);
  // Save from the editor before it has read the page's change.
  const children = [...(board.children ?? []), { id: "new", type: "text", name: "New", style: {}, text: "New" }];
  await store.writeArtboard(folder, "home", { ...board, children });
  expect(readBoard("home").children?.map(({ text }) => text)).toEqual(["Hello home", "Hidden", "New"]);
  // The editor gets the other program's changes, to merge them with its own.
  const { boardEdits } = await store.open(folder);
  expect(boardEdits?.home?.before.children?.map(({ text }) => text)).toEqual(["Welcome home", "Hidden", "New"]);
  expect(boardEdits?.home?.after).toEqual(readBoard("home"));
});

test("a page that was read before the user's edits changes only what its program has changed", async () => {
  await mirrors.start(folder);
  const read = readPage("home.html");
  fs.writeFileSync(
    path("artboards/home.json"),
    serializeArtboard({ id: "root", children: [{ id: "new", text: "The user's" }] }),
  );
  await expect.poll(() => readPage("home.html")).toContain("The user's");
  const boardTexts = () =>
    readBoard("home")
      .children?.map(({ text }) => text)
      .toSorted();
  for (const added of ["Tea", "Coffee"]) {
    fs.writeFileSync(page("home.html"), read.replace(/(<\/div>\s*<\/body>)/, `<p>${added}</p>$1`));
    await expect.poll(boardTexts).toEqual([added, "The user's"]);
    await expect.poll(() => readPage("home.html")).toContain("The user's");
  }
});

test("the page of another running app changes no board, even if it shows an earlier state of it", async () => {
  await mirrors.start(folder);
  const first = readPage("home.html");
  writeBoard("home", "Second");
  await expect.poll(() => readPage("home.html")).toContain("Second");
  const second = readPage("home.html");
  await mirrors.stopAll();
  writeBoard("home", "Welcome home");
  fs.writeFileSync(page("home.html"), first);

  await startMirrors();
  await mirrors.start(folder);
  writeBoard("home", "Third");
  fs.writeFileSync(page("home.html"), second);
  await expect.poll(() => readPage("home.html")).toContain("Third");
  expect(readBoard("home").children?.[0]?.text).toBe("Third");
});

test("a page is not written over what another program has just changed in it", async () => {
  await mirrors.start(folder);
  fs.writeFileSync(page("home.html"), readPage("home.html").replace("Welcome", "Hello"));
  fs.writeFileSync(path("tokens.css"), ":root { --ink: #123456; }");
  await mirrors.view(folder, ["about"]); // Changed tokens cause all pages to be rewritten.
  await expect.poll(() => readBoard("home").children?.[0]?.text).toBe("Hello home");
  await expect.poll(() => readPage("home.html")).toContain("#123456");
});

test("a board viewed right after an edit shows it, before others that wait, and never an old picture", async () => {
  const waiting = Array.from({ length: 30 }, (_, index) => `board-${index}`);
  writeManifest("home", ...waiting);
  for (const id of waiting) writeBoard(id, id);
  const captured: string[] = [];
  const render = capture;
  capture = async (request) => {
    captured.push(request.file);
    // The other boards never finish rendering, so this fails if `view` waits for them.
    return request.file === page("home.html") ? render(request) : new Promise(() => {});
  };
  await mirrors.start(folder);
  writeBoard("home", "Edited");
  const [view] = await mirrors.view(folder, ["home", "No-Id"]);
  expect(Buffer.from(view?.png ?? "", "base64").toString()).toContain("Edited");
  expect(captured.length).toBeLessThan(5);

  capture = () => Promise.reject(new Error("The browser crashed"));
  writeBoard("home", "Edited again");
  expect(await mirrors.view(folder, ["home"])).toEqual([{ id: "home", png: null, layout: null }]);
});

test("a preview shows 100vh as one screen of a long board, as the canvas does, and the page keeps it", async () => {
  const home = { id: "home", width: 1000, height: 4000 };
  fs.writeFileSync(path("design.json"), serializeManifest({ pages: [{ id: "page", artboards: [home] }] }));
  const children = [{ id: "hero", text: "Up to 100vh", style: { "min-height": "100vh" } }];
  fs.writeFileSync(path("artboards/home.json"), serializeArtboard({ id: "root", children }));
  const [view] = await mirrors.view(folder, ["home"]);
  expect(Buffer.from(view?.png ?? "", "base64").toString()).toContain('min-height: calc(100 * 14.5px);">Up to 100vh<');
  expect(readPage("home.html")).toContain('min-height: 100vh;">Up to 100vh<');
});

test("a picture that another program replaces is rendered again, also one whose name has a space", async () => {
  const picture = path("assets/Team photo.png");
  const children = [{ id: "photo", type: "image", src: "assets/Team%20photo.png" }] as const;
  fs.mkdirSync(path("assets"));
  fs.writeFileSync(picture, "old");
  fs.writeFileSync(path("artboards/home.json"), serializeArtboard({ id: "root", children }));
  capture = async () => ({ png: fs.readFileSync(picture), layout: "" });
  await mirrors.view(folder, ["home"]);
  fs.writeFileSync(picture, "new");
  await expect.poll(() => fs.readFileSync(page("previews/home.png"), "utf8"), { timeout: 5000 }).toBe("new");
});

test("an edit pauses the rendering of the boards that nobody waits for", async () => {
  const starts: number[] = [];
  let finishFirst = () => {};
  const firstFinished = new Promise<void>((resolve) => {
    finishFirst = resolve;
  });
  const render = capture;
  capture = async (request) => {
    starts.push(performance.now());
    if (starts.length === 1) await firstFinished;
    return render(request);
  };
  await mirrors.start(folder);
  await expect.poll(() => starts.length).toBe(1);
  const editedAt = performance.now();
  writeBoard("home", "Edited");
  await expect.poll(() => readPage("home.html")).toContain("Edited");
  finishFirst();
  await expect.poll(() => starts.length).toBeGreaterThan(1);
  expect((starts[1] ?? 0) - editedAt).toBeGreaterThan(700);
});

test("neither reads nor writes through a link", async () => {
  const outside = join(home, "outside");
  fs.mkdirSync(outside);
  fs.symlinkSync(outside, join(folder, ".orvane"));
  await expect(mirrors.start(folder)).rejects.toThrow(".orvane is a link to another folder");
  expect(fs.readdirSync(outside)).toEqual([]);
});

test("a script that a program adds to a page never runs in the page's preview", async () => {
  const captured: string[] = [];
  capture = async ({ html }) => {
    captured.push(html);
    return { png: Buffer.from("png"), layout: "" };
  };
  await mirrors.start(folder);
  await expect.poll(() => captured.length).toBe(2);
  fs.writeFileSync(page("home.html"), readPage("home.html").replace("</head>", "<script>evil()</script></head>"));
  await expect.poll(() => captured.length, { timeout: 5000 }).toBe(3);
  expect(captured[2]).not.toContain("evil");
});
