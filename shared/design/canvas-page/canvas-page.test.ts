import { expect, test } from "vitest";
import { normalizeArtboard } from "../artboard";
import type { DesignNode, DesignNodeInput } from "../types";
import { canvasPage } from "./canvas-page";
import { reapplyBoardEdit } from "./layer-changes";
import { maskRules } from "./mask-rules";
import { applyPageEdits, isPartialPage, pageArtboardId, pageToTree } from "./read-page";

const fonts = { fontStylesheetUrl: "https://fonts.example", fontFilesUrl: "https://files.example" };
const placed = (left: number, top: number, width: number, height: number) => {
  return { position: "absolute", left: `${left}px`, top: `${top}px`, width: `${width}px`, height: `${height}px` };
};

const BOARD = normalizeArtboard({
  id: "root",
  children: [
    { id: "title", name: "Main title", text: "Hello  big\nwide world", locked: true, bind: { text: "--title" } },
    { id: "draft", text: "Not yet", hidden: true },
    { id: "list", tag: "ul", text: "One\nTwo\n\nFour" },
    { id: "spaced", style: { "--paragraph-spacing": "8px" }, text: "Above\nBelow" },
    { id: "rich", spans: [{ text: "Plain and " }, { text: "bold", style: { "font-weight": "700" } }] },
    { id: "photo", src: "assets/a.png", type: "image", alt: "A" },
    { id: "card", component: true, children: [{ id: "label", text: "Buy" }], style: { color: "red", padding: "4px" } },
  ],
});

const pageOf = (tree: DesignNodeInput, rest = {}) =>
  canvasPage({
    id: "home",
    title: "Home",
    tokens: "",
    width: 800,
    height: 600,
    fonts,
    ...rest,
    tree: normalizeArtboard(tree),
  });

test("a page that nobody changed leaves its board alone, and one changed word changes only that text", () => {
  const page = pageOf(BOARD);
  expect(pageArtboardId(page)).toBe("home");
  expect(page).toContain('src="../../../design/assets/a.png"');
  expect(applyPageEdits(BOARD, page, page)).toBe(BOARD);

  const edited = [
    ["wide world", "small world", "title", "Hello  big\nsmall world"],
    ["Two</li>", "Three</li>", "list", "One\nThree\n\nFour"],
    ["Below", "Under", "spaced", "Above\nUnder"],
    ["Plain and", "Simple and", "rich", "Simple and bold"],
  ] as const;
  for (const [word, replacement, id, text] of edited) {
    const { children = [] } = applyPageEdits(BOARD, page, page.replace(word, replacement));
    const otherLayers = (layers: readonly DesignNode[] = []) => layers.filter((layer) => layer.id !== id);
    expect(otherLayers(children)).toEqual(otherLayers(BOARD.children));
    const { text: oldText, spans: _spans, ...look } = BOARD.children?.find((layer) => layer.id === id) ?? {};
    expect(oldText).not.toBe(text);
    expect(children.find((layer) => layer.id === id)).toMatchObject({ ...look, text });
  }
});

test("a word that another program changes keeps its formatting", () => {
  const label = (word: string): DesignNodeInput => ({
    id: "label",
    spans: [
      { text: "Big ", style: { "font-weight": "700" } },
      { text: word, style: { color: "red" } },
      { text: " now" },
    ],
  });
  const board = (...children: DesignNodeInput[]) => normalizeArtboard({ id: "root", children });
  const [before, after] = [board(label("sale")), board(label("deal"))];
  const current = board(label("sale"), { id: "late", text: "Late" });
  expect(reapplyBoardEdit(current, { before, after })).toEqual(board(label("deal"), { id: "late", text: "Late" }));
});

test("a text layer that another program formats in the page stays a text layer, unless it gets an image", () => {
  const board = normalizeArtboard({
    id: "root",
    children: [
      { id: "label", text: "Big sale" },
      { id: "list", tag: "ul", text: "One\n\nTwo" },
      { id: "more", spans: [{ text: "Read more", href: "https://a.example/old" }] },
    ],
  });
  const page = pageOf(board);
  const bold = { "font-weight": "700" };
  const edits = [
    ["Big sale", "<b>Big sale</b>", "label", { text: "Big sale", spans: [{ text: "Big sale", style: bold }] }],
    ["Big sale", '<b>Big</b> <i style="display: inline-block">sale</i>', "label", { text: "Big sale" }],
    ["Big sale", "Big <mark>sale</mark> now", "label", { text: "Big sale now" }],
    ['label">Big sale', 'label" style="display: flex"><b>Big</b><b>sale</b>', "label", { text: "Big\nsale" }],
    ["Two", "<b>Two</b>", "list", { text: "One\n\nTwo", spans: [{ text: "One\n\n" }, { text: "Two", style: bold }] }],
    ["/old", "/new", "more", { spans: [{ text: "Read more", href: "https://a.example/new" }] }],
    ["Big sale", '<img src="assets/a.png">Big sale', "label", { children: [{ type: "image" }, { text: "Big sale" }] }],
  ] as const;
  for (const [from, to, id, expected] of edits) {
    const { children } = applyPageEdits(board, page, page.replace(from, to));
    expect(children?.find((layer) => layer.id === id)).toMatchObject(expected);
  }
});

test("applies styles, moves, new and removed elements onto a board that changed meanwhile", () => {
  const page = pageOf(BOARD);
  const [title, draft, list, ...others] = BOARD.children ?? [];
  const meanwhile = normalizeArtboard({
    ...BOARD,
    children: [{ ...title, style: { color: "blue" } }, draft, list, { id: "late", text: "Late" }, ...others],
  });
  const edited = page
    .replace('style="color: red; padding: 4px;"', 'style="padding: 9px; margin: 1px;"')
    .replace(/ *<img[^>]*>\n/, "")
    .replace('<p data-node="label">', '<h2>New</h2><p data-node="label">');
  const tree = applyPageEdits(meanwhile, page, edited);
  expect(tree.children?.map(({ id }) => id)).toEqual(["title", "draft", "list", "late", "spaced", "rich", "card"]);
  expect(tree.children?.[0]?.style).toEqual({ color: "blue" });
  expect(tree.children?.at(-1)).toMatchObject({ component: true, style: { padding: "9px", margin: "1px" } });
  expect(tree.children?.at(-1)?.children?.map(({ text }) => text)).toEqual(["New", "Buy"]);
});

test("what the user deletes, moves and adds while another program saves the board stays that way", () => {
  const frame = (id: string, ...children: DesignNodeInput[]) => ({ id, type: "frame", children }) as const;
  const text = (id: string, words = id) => ({ id, type: "text", text: words }) as const;
  const board = (...children: DesignNodeInput[]) => normalizeArtboard({ id: "root", children });
  const outline = ({ id, text: words, children }: DesignNode): string =>
    children ? `${id}(${children.map(outline).join(" ")})` : words === id ? id : `${id}=${words}`;

  const before = board(frame("a", text("x"), text("y")), frame("b", text("z")), text("t"));
  const edits = {
    rewords: board(frame("a", text("x"), text("y", "Y")), frame("b", text("z")), text("t")),
    adds: board(frame("a", text("x"), text("n"), text("y")), frame("b", text("z")), text("t")),
    moves: board(frame("a", text("y")), frame("b", text("z"), text("x")), text("t")),
    nests: board(frame("b", text("z"), frame("a", text("x"), text("y"))), text("t")),
    removes: board(frame("b", text("z")), text("t")),
  };
  const cases: [DesignNode, keyof typeof edits, string][] = [
    [board(frame("a", text("y")), frame("b", text("z")), text("t")), "rewords", "root(a(y=Y) b(z) t)"],
    [board(frame("a", text("y")), frame("b", text("z"), text("x")), text("t")), "rewords", "root(a(y=Y) b(z x) t)"],
    [board(text("t"), frame("b", text("z")), frame("a", text("y"), text("x"))), "adds", "root(t b(z) a(y x n))"],
    [board(frame("a", text("x"), text("y")), text("t")), "moves", "root(a(x y) t)"],
    [board(frame("a", text("x"), text("y"), frame("b", text("z"))), text("t")), "nests", "root(b(z a(x y)) t)"],
    [board(frame("a", text("y")), frame("b", text("z")), text("t"), text("x")), "removes", "root(b(z) t)"],
    [board(frame("a", text("x"), text("y"), text("t")), frame("b", text("z"))), "removes", "root(b(z) t)"],
  ];
  for (const [current, edit, expected] of cases) {
    expect(outline(reapplyBoardEdit(current, { before, after: edits[edit] })), edit).toBe(expected);
  }
});

test("a page that is saved again before it got the ids of its new elements does not double them", () => {
  const page = pageOf(BOARD);
  const first = page.replace('<p data-node="label">', '<h2>New</h2><h2>New</h2><p data-node="label">');
  const second = first.replace("Buy", "Sell");
  const tree = applyPageEdits(applyPageEdits(BOARD, page, first), first, second);
  expect(tree.children?.at(-1)?.children?.map(({ text }) => text)).toEqual(["New", "New", "Sell"]);
});

test("a layer that another program centres in one version of a page can be moved and turned in the next", () => {
  const page = pageOf({ id: "root", children: [] });
  const version = (style: string) => page.replace("</div>", `<p data-node="badge" style="${style}">New</p></div>`);
  const centred = version("position: absolute; left: 50%; transform: translateX(-50%);");
  const tree = applyPageEdits(normalizeArtboard({ id: "root", children: [] }), page, centred);
  const styleAfter = (next: string) => applyPageEdits(tree, centred, version(next)).children?.[0]?.style;
  expect(styleAfter("position: absolute; left: 24px;")).toEqual({ position: "absolute", left: "24px" });
  expect(styleAfter("position: absolute; left: 50%; transform: translateX(-50%) rotate(3deg);")).toEqual({
    ...{ position: "absolute", left: "50%", transform: "rotate(3deg)", translate: "-50%" },
  });
});

test("a hostile page of many equal elements cannot freeze the app", () => {
  const before = process.cpuUsage();
  applyPageEdits(BOARD, pageOf(BOARD), `<body>${"<br>".repeat(50_000)}</body>`);
  expect(process.cpuUsage(before).user / 1000).toBeLessThan(10_000);
});

test("reads pages of any form", () => {
  expect(pageToTree("<body><h1>One</h1><p>Two</p></body>", "Pricing")).toMatchObject({
    id: "root",
    name: "Pricing",
    children: [{ text: "One" }, { text: "Two" }],
  });
  const page = pageOf(BOARD);
  expect([page, "<p>Hi</p>", "", " \n", page.slice(0, page.indexOf("</body>"))].map(isPartialPage)).toEqual([
    false,
    false,
    true,
    true,
    true,
  ]);
});

test("tokens cannot leave their style element, and apply in their modes", () => {
  const tokens = ':root { --a: #fff; --b: </style><script>alert(1)</script>; } [data-mode="dark"] { --a: #000; }';
  const page = pageOf(BOARD, { tokens, mode: "dark", title: "</title><script>" });
  expect(page).not.toContain("<script>");
  expect(page).toContain('body[data-mode="dark"], body [data-mode="dark"] { --a: #000; }');
  expect(page).toContain('<body data-mode="dark">');
  expect(pageOf(BOARD, { mode: "Dark" })).toContain("<body>");
});

test("a mask clips the free layers behind it, turned back by their own transform", () => {
  const mask = { id: "mask", type: "frame", mask: true, style: placed(10, 20, 40, 40) } as const;
  const rulesOf = (...children: DesignNodeInput[]) =>
    decodeURIComponent(maskRules(normalizeArtboard({ children }), { width: 400, height: 300 })).split("\n");

  expect(rulesOf({ text: "free", style: placed(0, 0, 9, 9) })).toEqual([""]);
  const rules = rulesOf(
    mask,
    { id: "plain", children: [], style: placed(10, 10, 50, 50) },
    { id: "flow", text: "in the flow" },
    { id: "turned", children: [], style: { ...placed(0, 0, 100, 100), transform: "rotate(90deg)" } },
    {
      id: "right",
      children: [],
      style: { position: "absolute", right: "20px", top: "0px", width: "80px", height: "9px" },
    },
    { id: "centred", children: [], style: { ...placed(100, 0, 100, 9), translate: "-50%" } },
  );
  const ids = rules.map((rule) => /data-node="(\w+)"/.exec(rule)?.[1]);
  expect(ids).toEqual(["mask", "plain", "turned", "right", "centred"]);
  expect(rules[0]).toContain("opacity: 0 !important");
  expect(rules[1]).toContain("mask-position: 0px 10px;");
  expect(rules[2]).toContain("matrix(0 -1 1 0 ");
  expect(rules[2]).toContain("mask-position: 20px 50px;");
  expect(rules[3]).toContain("mask-position: -290px 20px;");
  expect(rules[4]).toContain("mask-position: -40px 20px;");

  const picture = {
    id: "mask",
    type: "image",
    mask: true,
    src: 'https://a.example/"</style>\\',
    style: placed(1, 2, 3, 4),
  } as const;
  const [, clipped = ""] = rulesOf(picture, { id: "plain", children: [], style: placed(0, 0, 9, 9) });
  expect(clipped).toContain("mask-size: 3px 4px");
  expect(
    maskRules(normalizeArtboard({ children: [picture, { children: [], style: placed(0, 0, 9, 9) }] })),
  ).not.toContain("</style>");
});

test("a hostile offset of a masked layer cannot freeze the app", () => {
  const mask = { id: "mask", type: "frame", mask: true, style: placed(0, 0, 9, 9) } as const;
  const left = `${"0".repeat(1000)}%${" ".repeat(900)}x`;
  const clipped = Array.from({ length: 50 }, () => ({ children: [], style: { ...placed(0, 0, 9, 9), left } }));
  const before = process.cpuUsage();
  const rules = maskRules(normalizeArtboard({ children: [mask, ...clipped] }), { width: 9, height: 9 });
  expect(rules).toContain("mask-size");
  expect(process.cpuUsage(before).user / 1000).toBeLessThan(5000);
});

test("a long mask over many layers does not use up the memory", () => {
  const d = `M0 0${"L9 9".repeat(40_000)}`;
  const mask = { id: "mask", type: "vector", mask: true, paths: [{ d }], style: placed(0, 0, 9, 9) } as const;
  const clipped = Array.from({ length: 500 }, () => ({ children: [], style: placed(0, 0, 9, 9) }));
  const rules = maskRules(normalizeArtboard({ children: [mask, ...clipped] }));
  expect(rules.length).toBeGreaterThan(2 * d.length);
  expect(rules.length).toBeLessThan(200 * d.length);
});
