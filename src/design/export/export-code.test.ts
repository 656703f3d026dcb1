import { normalizeArtboard } from "@shared/design/artboard";
import type { DesignNode, DesignNodeInput, DesignStyle } from "@shared/design/types";
import { expect, test } from "vitest";
import { resolveComponentRef } from "../model/components/component-graph";
import { refreshInstances } from "../model/components/refresh-instances";
import type { Size } from "../model/geometry";
import { newShader } from "../model/paint/shaders";
import { frame, text } from "../test-design";
import type { CodeFormat } from "./code-formats";
import { parameterValue } from "./code-layer";
import { exportCode } from "./export-code";
import type { ExportOptions } from "./export-source";
import { inheritedTextStyle } from "./inherited-style";
import { tailwindClassAttribute, tailwindClasses } from "./markup/tailwind";
import { layerHtml } from "./page-html";

const TOKENS = `:root { --base: #111; --ink: var(--base); --unused: red; --evil: "</style>";
    --fade: linear-gradient(var(--base), red); }
  [data-mode="dark"] { --ink: #eee; }`;

function code(format: CodeFormat, nodes: readonly DesignNode[], options: Partial<ExportOptions> = {}): string {
  return exportCode(format, nodes, { name: "my card", tokens: TOKENS, inherit: {}, ...options });
}

test("only used and safe tokens are declared, in the mode of the board", () => {
  const inked = frame("root", [], { color: "var(--ink)", "font-family": "var(--evil)" });
  const html = code("html", [inked], { mode: "dark" });
  expect(html).toContain(
    '}:root,[data-mode="dark"]{--base:#111;--ink:var(--base)}[data-mode="dark"]{--ink:#eee}</style>\n<div data-mode="dark" ',
  );
  expect(code("html", [inked], { mode: "missing" })).toBe(code("html", [inked]));
  expect(code("react", [inked], { mode: "dark" })).toContain(
    '    <div style={{ ...{ "--ink": "#eee" }, color: "var(--ink)"',
  );
  const several = code("react", [inked, text("words")]);
  expect(several).toContain('<div style={{ ...{ "--base": "#111", "--ink": "var(--base)" }, color: "var(--ink)"');
  expect(several).toContain("<div>words</div>");
});

test.each<CodeFormat>(["swiftui", "compose"])("no value of a hostile design becomes code in %s", (format) => {
  const [mark = ""] = parameterValue("");
  const style = { color: `${mark}evil()`, width: "\u0001evil()", "font-size": `${mark}evil()` };
  const board = normalizeArtboard({ id: "root", style, children: [{ id: "words", text: "Hi", style }] });
  expect(code(format, [board])).not.toContain("evil");
});

test("hidden layers leave an empty page", () => {
  const hidden = { ...text("words"), hidden: true };
  expect(code("html", [hidden])).toMatch(/<\/style>\n$/);
  expect(code("react", [hidden])).toBe("export default function MyCard() {\n  return (\n    <>\n    </>\n  );\n}\n");
});

test("a layer takes along what it inherits", () => {
  const tree = frame("root", [{ id: "inner", children: [{ id: "words", text: "Words" }] }], {
    ...{ font: "italic 20px Lora", color: "red", padding: "4px" },
    "--gap": "3px",
  });
  const [inner] = tree.children ?? [];
  const inherit = inheritedTextStyle(tree, "words", TOKENS);
  expect(inherit).toEqual({
    ...{ color: "red", "text-align": "left", "letter-spacing": "normal", font: "italic 20px Lora", "--gap": "3px" },
  });
  expect(code("html", inner?.children ?? [], { inherit })).toContain(
    '<div style="font: italic 20px Lora; color: red; text-align: left; letter-spacing: normal;">Words</div>',
  );
  const defaults =
    "font-family: Inter, system-ui, sans-serif; font-size: 16px; line-height: normal; text-align: left; letter-spacing: normal;";
  expect(code("html", [text("words")], { inherit: undefined })).toContain(`"${defaults}"`);
  const card = text("words", { background: "white" });
  expect(code("html", [card], { inherit: undefined })).toContain(`"background: white; color: #000000; ${defaults}"`);
  const tinted = text("tinted", { background: "rgba(0, 0, 0, 0.05)" });
  const badge = frame("badge", [text("new", { color: "white" })], { background: "green" });
  const section = frame("section", [text("title", { background: "transparent" }), tinted, card, badge]);
  const sectionCode = code("html", [section], { inherit: undefined });
  expect(sectionCode).toContain('<div style="background: white; color: #000000;">');
  expect(sectionCode.match(/color: #000000/g)).toHaveLength(1);
});

test("a picture of a single text keeps the ellipsis after its maximum number of lines", () => {
  const layer = text("words", { display: "-webkit-box", "-webkit-line-clamp": "2" });
  const board = { id: "home", name: "Home", x: 0, y: 0, width: 800, height: 600 };
  const measured = { size: { width: 100, height: 40 }, display: "flow-root" }; // Browsers compute this value.
  const html = layerHtml({ board, tree: frame("root", [layer]), layer, ...measured }, TOKENS);
  expect(html).toContain("display: -webkit-box; -webkit-line-clamp: 2;");
});

const link = { to: "home", transition: "instant" } as const;
const image: DesignNode = { id: "photo", type: "image", name: "Photo", src: "assets/a.png", style: {} };
const vector: DesignNode = {
  ...{
    id: "icon",
    type: "vector",
    name: "Icon",
    viewBox: "0 0 10 10",
    paths: [{ d: "M0 0 L9 9", fill: "var(--ink)" }],
  },
  style: { width: "10px", height: "10px" },
};
const inkedIcon: DesignNode = { ...vector, paths: [{ d: "M0 0 L9 9", fill: "currentColor" }] };
const grid = frame("grid", [], { display: "grid", "grid-template-columns": "repeat(3, 1fr)", gap: "16px" });
const gradient = (angle: number, color: string) =>
  frame("paint", [], { "background-image": `linear-gradient(${angle}deg, ${color} 0%, #000 100%)` });

test.each<[CodeFormat, DesignNode, string]>([
  ["html", { ...image, link }, '<a href="#home" style="display: contents;">\n  <img src="assets/a.png" alt="">\n</a>'],
  ["html", { ...text("go"), tag: "button", link }, '<a href="#home" style="display: inline-block; text-align: center;'],
  ["html", vector, '<path d="M0 0 L9 9" style="fill: var(--ink);"/>'],
  [
    "html",
    { ...frame("glow"), shader: newShader("waves") },
    '<div style="position: relative; isolation: isolate; background-image',
  ],
  ["react", { ...text("words"), text: "a < b\nc" }, '{"a \\u003c b"}<br />{"c"}'],
  ["react", { ...text("words"), text: "Don't" }, `<div>{"Don't"}</div>`],
  ["react", { ...text("words"), text: "// Notes" }, '<div>{"// Notes"}</div>'],
  ["react", text("clamped", { "-webkit-line-clamp": "2" }), 'WebkitLineClamp: "2"'],
  ["react", { ...text("title"), tag: "h1" }, 'style={{ margin: "0", fontFamily: "inherit", fontSize: "inherit", '],
  [
    "react",
    frame("box", [], { width: "9px", padding: "2px", "border-width": "1px" }),
    'boxSizing: "border-box", borderStyle',
  ],
  ["react", frame("line", [], { "border-top-width": "1px" }), 'borderWidth: "0", borderStyle: "solid"'],
  ["react", { ...text("back"), link: { ...link, to: "back" } }, "MyCard() {\n  return ("],
  ["react", { ...text("back"), link: { ...link, to: "back" } }, '"use client";\n\nexport default function'],
  [
    "react",
    text("title", { "font-family": "Lora" }),
    '// <link rel="preconnect" href="https://fonts.gstatic.com" crossOrigin="" />\n// <link rel="stylesheet"',
  ],
  [
    "tailwind",
    frame("icon", [], { "mask-image": "url('data:image/svg+xml,%3Csvg id=%22a b%22/%3E')", "mask-size": "9px" }),
    `style={{ maskImage: "url('data:image/svg+xml,%3Csvg id=%22a b%22/%3E')", maskSize: "9px"`,
  ],
  ["tailwind", frame("hero", [], { background: "var(--fade)" }), "[background:var(--fade)]"],
  ["vue", { ...text("words"), text: "{{ x }}" }, "&#123;&#123; x &#125;&#125;"],
  ["svelte", text("spin", { animation: "orvane-spin 1s" }), "@keyframes -global-orvane-spin {"],
  [
    "swiftui",
    frame("bar", [{ text: "a" }, { text: "b" }], { display: "flex", "justify-content": "space-between" }),
    "Spacer()",
  ],
  ["swiftui", frame("box", [{ text: "a", style: { position: "absolute", left: "20px" } }]), ".offset(x: 20, y: 0)"],
  [
    "swiftui",
    text("serif", { "font-family": '"Playfair Display"', "font-weight": "700" }),
    '.font(.custom("Playfair Display", size: 16))\n            .fontWeight(.bold)',
  ],
  ["swiftui", text("box", { width: "90px", height: "40px" }), ".frame(width: 90, height: 40, alignment: .topLeading)"],
  [
    "swiftui",
    text("middle", { width: "100%", "text-align": "center" }),
    ".frame(maxWidth: .infinity, alignment: .top)",
  ],
  [
    "swiftui",
    frame("row", [{ text: "a" }], { display: "flex", "align-items": "center", width: "90px" }),
    ".frame(width: 90, alignment: .leading)",
  ],
  ["swiftui", grid, "GridItem(.flexible(), spacing: 16), count: 3)"],
  ["swiftui", { ...text("words"), text: "\f$*a*" }, 'Text(verbatim: "\\u{c}$*a*")'],
  ["compose", { ...text("words"), text: "\f$a" }, 'text = "\\u000c\\$a"'],
  ["compose", grid, "maxItemsInEachRow = 3"],
  [
    "compose",
    gradient(100, "rgba(0, 0, 0, 0.5)"),
    "Brush.horizontalGradient(0f to Color(0x80000000), 1f to Color(0xFF000000))",
  ],
  ["compose", gradient(90, "hsl(1 2% 3%)"), "modifier = modifier,"],
  [
    "compose",
    text("shiny", { background: "linear-gradient(#ff0000, #0000ff)", "background-clip": "text", color: "transparent" }),
    "color = Color(0xFFFF0000),\n        modifier = modifier,\n",
  ],
  ["compose", image, "model = null, // Inline image: add it to res/drawable\n"],
  ["compose", vector, "drawPath(path1, color = Color(0xFF111111))"],
  ["compose", frame("tinted", [inkedIcon], { color: "#2563eb" }), "drawPath(path1, color = Color(0xFF2563EB))"],
  ["swiftui", frame("tinted", [inkedIcon], { color: "#2563eb" }), ".fill(Color(red: 0.15, green: 0.39, blue: 0.92))"],
  ["compose", frame("page", [frame("header", [])], { display: "flex", "flex-direction": "column" }), "fillMaxWidth()"],
  [
    "swiftui",
    frame("page", [frame("header", [])], { display: "flex", "flex-direction": "column" }),
    "maxWidth: .infinity",
  ],
  [
    "swiftui",
    frame("badge", [text("3")], { display: "flex", "justify-content": "center", width: "18px" }),
    "Spacer(minLength: 0)",
  ],
  [
    "swiftui",
    frame("form", [{ ...text("go", { background: "red" }), tag: "button" }], {
      display: "flex",
      "flex-direction": "column",
    }),
    "maxWidth: .infinity, alignment: .top)",
  ],
  ["compose", { ...text("go"), tag: "button" }, "textAlign = TextAlign.Center"],
  ["swiftui", frame("gallery", [frame("card")], grid.style), ".frame(maxWidth: .infinity"],
  [
    "compose",
    frame("gallery", [frame("card")], grid.style),
    "Modifier.weight(1f),\n        ) {}\n        Spacer(modifier = Modifier.weight(1f))\n        Spacer(",
  ],
  [
    "swiftui",
    frame("hero", [{ ...image, src: "https://a.test/b.png", style: { width: "100%", height: "9px" } }]),
    ".frame(minWidth: 0, maxWidth: .infinity, alignment: .center)\n                .clipped()",
  ],
  [
    "compose",
    frame("shade", [], { "background-color": "#000000", opacity: "0.4" }),
    "Modifier.alpha(0.4f).background(",
  ],
  [
    "compose",
    frame("avatar", [], { width: "40px", height: "40px", "border-radius": "50%" }),
    "RoundedCornerShape(20.dp)",
  ],
  [
    "compose",
    frame("avatar", [{ ...image, style: { width: "100%", height: "100%", "border-radius": "50%" } }]),
    ".clip(RoundedCornerShape(",
  ],
  ["compose", frame("sizes", [text("S"), text("M"), text("L")], grid.style), "modifier = Modifier.weight(1f)"],
  [
    "swiftui",
    { ...text("Pay", { height: "48px", "background-color": "#000" }), tag: "button" },
    ".frame(height: 48, alignment: .center)",
  ],
  [
    "compose",
    text("AN", { display: "flex", "align-items": "center", "justify-content": "center", height: "40px" }),
    "textAlign = TextAlign.Center,\n        modifier = modifier.then(Modifier.height(40.dp)).wrapContentHeight()",
  ],
  ["compose", text("note", { height: "40px", "align-content": "center" }), ".wrapContentHeight()"],
  ["swiftui", text("$120", { "text-decoration": "line-through" }), ".strikethrough()"],
  ["compose", text("$120", { "text-decoration": "line-through" }), "textDecoration = TextDecoration.LineThrough"],
  ["swiftui", frame("old", [text("$120")], { "text-decoration": "line-through" }), ".strikethrough()"],
  ["compose", frame("old", [text("$120")], { "text-decoration": "line-through" }), "TextDecoration.LineThrough"],
  [
    "compose",
    frame("buttons", [text("Cancel"), text("Save")], {
      display: "flex",
      "justify-content": "flex-end",
      gap: "8px 4px",
    }),
    "Arrangement.spacedBy(4.dp, Alignment.End)",
  ],
  [
    "swiftui",
    frame("tabs", [text("Home"), text("Me")], { display: "flex", "justify-content": "space-around", width: "90px" }),
    "Spacer(minLength: 0)",
  ],
  [
    "compose",
    frame("track", [frame("knob", [], { position: "absolute", height: "16px" })], { height: "6px" }),
    "wrapContentHeight(Alignment.Top, unbounded = true).height(16.dp)",
  ],
  [
    "compose",
    frame("setting", [text("Sounds and banners for new messages"), frame("switch")], {
      display: "flex",
      width: "300px",
    }),
    "weight(1f, fill = false)",
  ],
])("%s: %j", (format, layer, expected) => {
  expect(code(format, [layer])).toContain(expected);
});

test.each([
  ["swiftui", "ZStack(", [".offset(x: 120, y: 200)", ".frame(width: 390, height: 64)", ".offset(x: 0, y: 780)"]],
  [
    "compose",
    "Box(",
    ["offset(x = 120.dp, y = 200.dp).width(80.dp)", "offset(x = 0.dp, y = 780.dp).width(390.dp).height(64.dp)"],
  ],
] as const)("in %s, drawn and pinned layers keep their place on a board with a layout", (format, stack, places) => {
  const drawn = frame("drawn", [], { position: "absolute", left: "120px", top: "200px", width: "80px" });
  const bar = frame("bar", [], { position: "absolute", left: "0px", right: "0px", bottom: "0px", height: "64px" });
  const menu = { ...bar, id: "menu", hidden: true };
  const mask = { ...drawn, id: "mask", mask: true, style: { ...drawn.style, height: "80px" } };
  const board = frame("root", [text("title"), mask, drawn, text("more"), bar, menu], {
    display: "flex",
    padding: "64px",
  });
  const boxOf = (id: string) => (id === "bar" ? { x: 0, y: 780, width: 390, height: 64 } : null);
  const source = code(format, [board], { boxOf });
  expect(source.match(/\b(?:[HVZ]Stack|Row|Box)\(/)?.[0]).toBe(stack);
  for (const place of places) expect(source).toContain(place);
  expect(source.indexOf('"title"')).toBeLessThan(source.indexOf('"more"'));
  expect(source.indexOf('"more"')).toBeLessThan(source.indexOf(places[0]));
});

test.each([
  ["swiftui", [".frame(width: 120, height: 8", ".frame(height: 300", ".frame(height: 90"]],
  ["compose", ["width(120.dp).height(8.dp)", "fillMaxWidth().height(300.dp)", "weight(1f).height(90.dp)"]],
] as const)("in %s, progress bars and pictures with an aspect ratio are as large as on the canvas", (format, sizes) => {
  const progress = frame("progress", [], { width: "40%", height: "8px" });
  const cover = { ...image, id: "cover", style: { width: "100%", "aspect-ratio": "1 / 1" } };
  const gallery = frame("gallery", [{ ...image, style: { "aspect-ratio": "1 / 1" } }], grid.style);
  const board = frame("root", [progress, cover, gallery], { display: "flex", "flex-direction": "column" });
  const boxes: Readonly<Record<string, Size>> = {
    progress: { width: 120, height: 8 },
    cover: { width: 300, height: 300 },
    photo: { width: 90, height: 90 },
  };
  const boxOf = (id: string) => (boxes[id] ? { x: 0, y: 0, ...boxes[id] } : null);
  const source = code(format, [board], { boxOf });
  for (const size of sizes) expect(source).toContain(size);
});

test.each(["swiftui", "compose"] as const)("in %s, pictures cover the same layers as on the canvas", (format) => {
  const badge = text("badge", { position: "absolute", left: "8px" });
  const layouts: readonly DesignStyle[] = [{}, { display: "flex" }];
  for (const style of layouts) {
    const paintOrder = (picture: DesignNode) =>
      code(format, [frame("root", [badge, picture], style)]).match(/badge|Image\(/g);
    expect(paintOrder(image)).toEqual(["Image(", "badge"]);
    expect(paintOrder({ ...image, style: { position: "relative" } })).toEqual(["badge", "Image("]);
    const details = frame("details", [text("price")], { position: "relative" });
    const card = frame("root", [image, badge, details], style);
    expect(code(format, [card]).match(/badge|price|Image\(/g)).toEqual(["Image(", "price", "badge"]);
  }
  const raised = text("price", { position: "relative" });
  const orderOf = (...layers: DesignNode[]) =>
    code(format, [frame("root", layers, { display: "flex" })]).match(/badge|price|Image\(/g);
  expect(orderOf(badge, image, raised)).toEqual(["Image(", "price", "badge"]);
  expect(orderOf({ ...image, style: { position: "relative" } }, badge, raised)).toEqual(["Image(", "price", "badge"]);
  expect(orderOf(badge, raised)).toEqual(["badge", "price"]);
  expect(orderOf({ ...badge, style: { ...badge.style, "z-index": "9" } }, raised)).toEqual(["price", "badge"]);
});

test.each(["swiftui", "compose"] as const)(
  "in %s, a copied layer that fits its content does not fill the screen",
  (format) => {
    const column = { display: "flex", "flex-direction": "column" };
    for (const style of [{ width: "fit-content" }, { position: "absolute" }]) {
      const card = frame("card", [frame("row", [text("Total")])], { ...column, ...style });
      expect(code(format, [card])).not.toMatch(/maxWidth|fillMaxWidth/);
    }
  },
);

test.each([
  ["swiftui", /Spacer|max\w+/g, ["maxWidth", "maxWidth", "maxWidth", "maxHeight", "maxWidth", "maxHeight"]],
  [
    "compose",
    /weight|fill\w+/g,
    ["fillMaxWidth", "fillMaxHeight", "fillMaxWidth", "fillMaxWidth", "fillMaxWidth", "weight"],
  ],
] as const)("in %s, layers fill free space only if they do so on the canvas", (format, modifiers, expected) => {
  const column = { display: "flex", "flex-direction": "column" };
  const centred = { "justify-content": "center" };
  const tag = frame("tag", [text("New")], { display: "flex", ...centred });
  const names = frame("names", [text("Noor")], { ...column, ...centred });
  const row = frame("row", [tag, names], { display: "flex", "align-items": "center" });
  const card = frame("card", [row, text("words", { flex: "1" })], column);
  const board = frame("root", [card, frame("main", [], { flex: "1" })], column);
  expect(code(format, [board], { board: { width: 390, height: 844 } }).match(modifiers)).toEqual(expected);
});

test.each([
  ["swiftui", ".frame(width: 390, height: 84"],
  ["compose", "width(390.dp).height(84.dp)"],
] as const)(
  "in %s, layers that are exported without their board keep their size, but not their position",
  (format, size) => {
    const bar = frame("bar", [], { position: "absolute", left: "0", right: "0", bottom: "0", height: "84px" });
    const source = code(format, [bar], { boxOf: () => ({ x: 0, y: 760, width: 390, height: 84 }) });
    expect(source).toContain(size);
    expect(source).not.toContain("offset(");
    expect(code(format, [bar, frame("card", [], { position: "absolute", top: "300px" })])).not.toContain("offset(");
  },
);

test.each([
  ["swiftui", ["VStack(alignment: .leading, spacing: 12)", "HStack(alignment: .center, spacing: 8)"]],
  ["compose", ["Column(", "verticalArrangement = Arrangement.spacedBy(12.dp)", "Row("]],
] as const)("in %s, a row that wraps is divided into the same lines as on the canvas", (format, expected) => {
  const tags = frame("tags", [text("all"), text("new"), text("old")], {
    ...{ display: "flex", "flex-wrap": "wrap", gap: "12px 8px" },
  });
  const y = new Map([["old", 19.9999]]);
  const boxOf = (id: string) => ({ x: 0, y: y.get(id) ?? 0, width: 50, height: 20 });
  const source = code(format, [tags], { boxOf });
  for (const part of expected) expect(source).toContain(part);
  expect(source.match(/\b(?:HStack|Row)\(/g)).toHaveLength(2);
  expect(source).toMatch(/"new"[^}]*\}[^}]*"old"/);
});

test.each([
  ["swiftui", ["alignment: .trailing", "alignment: .center", "Spacer("]],
  ["compose", ["align(Alignment.End)", "align(Alignment.CenterHorizontally)", "Spacer("]],
] as const)("in %s, a layer keeps its own alignment and its place at the end of the screen", (format, expected) => {
  const sent = frame("sent", [text("Hello")], { "align-self": "flex-end" });
  const title = text("title", { "align-self": "center" });
  const pay = frame("pay", [text("Pay")], { "margin-top": "auto" });
  const screen = frame("root", [sent, title, pay], { display: "flex", "flex-direction": "column" });
  const places = /alignment: \.(?:trailing|center)\b|align\([\w.]+\)|Spacer\(/g;
  expect(code(format, [screen], { board: { width: 390, height: 844 } }).match(places)).toEqual(expected);
  // Without a board, the exported frame is as high as its content, so there is no free space to fill.
  expect(code(format, [screen])).not.toContain("Spacer(");
  // Beside a layer that grows, a spacer would take half of the free space.
  const bar = frame("bar", [text("title", { flex: "1" }), text("Edit")], {
    ...{ display: "flex", "justify-content": "space-between" },
  });
  const list = frame("root", [bar, frame("list", [], { flex: "1" }), pay], screen.style);
  expect(code(format, [list], { board: { width: 390, height: 844 } })).not.toContain("Spacer(");
});

test.each(["swiftui", "compose"] as const)("in %s, a round frame does not cut off its badge", (format) => {
  const badge = text("new", { position: "absolute", left: "30px" });
  const style = {
    width: "40px",
    "border-radius": "20px",
    "background-color": "#ffffff",
    "box-shadow": "0 1px 2px red",
  };
  const source = code(format, [frame("cart", [badge], style)]);
  expect(source).not.toMatch(/clipShape|[. ]clip\(/);
  expect(source).toMatch(/background\(.*(?:RoundedRectangle|RoundedCornerShape)/);
  expect(code(format, [frame("cart", [badge], { ...style, overflow: "hidden" })])).toMatch(/clipShape|[. ]clip\(/);
});

test.each(["swiftui", "compose"] as const)("in %s, an absolute badge does not make its frame wider", (format) => {
  const badge = text("new", { position: "absolute", left: "60px" });
  for (const width of ["fit-content", "50%"]) {
    const button = frame("button", [text("buy"), badge], { display: "flex", width });
    expect(code(format, [frame("root", [button], { display: "flex" })])).not.toMatch(/maxWidth|fillMaxWidth/);
  }
});

test.each<[DesignStyle, string]>([
  [{ padding: "8px 16px", margin: "4px 8px 12px" }, "py-2 px-4 mx-2 mt-1 mb-3"],
  [
    { padding: "calc(1px + 2px) 0", "margin-top": "-8px", "padding-left": "3px" },
    "py-[calc(1px_+_2px)] px-0 -mt-2 pl-[3px]",
  ],
  [{ width: "100%", height: "100vh", left: "400px", top: "6px" }, "w-full h-screen left-[400px] top-1.5"],
  [{ "font-size": "16px" }, "text-[16px]"],
  [{ "font-size": "16px", "line-height": "1.5" }, "text-base leading-[1.5]"],
  [
    { "font-size": "var(--size)", "font-family": "var(--font)" },
    "text-[length:var(--size)] font-[family-name:var(--font)]",
  ],
  [{ "--a_b": "1", "font-family": '"My Font", serif' }, "font-['My_Font',_serif] [--a_b:1]"],
  [
    { border: "1px solid #e5e5e5", opacity: "0.33", color: "rgb(0, 0, 0)" },
    "[border:1px_solid_#e5e5e5] opacity-[0.33] text-[rgb(0,_0,_0)]",
  ],
  [{ "box-shadow": "0 1px 2px red" }, "shadow-[0_1px_2px_red]"],
  [{ "box-shadow": "rgb(0, 0, 0) 0px 1px 2px 0px" }, "shadow-[shadow:rgb(0,_0,_0)_0px_1px_2px_0px]"],
  [
    { "padding-top": "4px", padding: "8px", "text-decoration": "underline dotted" },
    "p-2 [text-decoration:underline_dotted]",
  ],
  [
    { "border-radius": "8px", border: "1px solid red", "border-width": "2px" },
    "rounded-[8px] [border:1px_solid_red] [border-width:2px]!",
  ],
  [
    { border: "1px solid red", "border-left": "4px solid blue", background: "url(https://a.test/b.png)" },
    "[border:1px_solid_red] [border-left:4px_solid_blue]! [background:url(https://a.test/b.png)]",
  ],
  [
    { background: "linear-gradient(red, blue)", "-webkit-background-clip": "text", "background-size": "cover" },
    "[background:linear-gradient(red,_blue)] [-webkit-background-clip:text]! bg-cover!",
  ],
  [
    { "border-top": "1px solid red", "border-left": "1px solid red", "border-color": "blue" },
    "[border-top:1px_solid_red] [border-left:1px_solid_red] [border-color:blue]!",
  ],
  [{ background: "red", "background-size": "cover" }, "bg-[red] bg-cover"],
  // Of two classes for the same side or colour, Tailwind may prefer the first one.
  [{ padding: "4px 8px 12px 16px", "padding-left": "0" }, "pt-1 pr-2 pb-3 pl-0"],
  [{ margin: "4px 8px 12px", "margin-top": "-8px" }, "mx-2 mb-3 -mt-2"],
  [{ gap: "8px 16px", "column-gap": "4px" }, "gap-y-2 gap-x-1"],
  [{ "column-gap": "24px", "row-gap": "24px", gap: "8px" }, "gap-2"],
  [{ background: "#fff", "background-color": "var(--ink)", "background-size": "cover" }, "bg-[var(--ink)] bg-cover"],
  [
    { font: "700 20px Lora", "font-size": "14px", "line-height": "2" },
    "[font:700_20px_Lora] text-[14px]! leading-[2]!",
  ],
])("Tailwind classes of %j", (style, classes) => {
  expect(tailwindClasses(style).join(" ")).toBe(classes);
});

test("instances can override what a Tailwind component declares after a shorthand", () => {
  const style = { border: "none", "border-bottom": "2px solid red", color: "red" };
  expect(tailwindClassAttribute(style, "look")).toBe(
    ' className="text-[red]" style={{ border: "none", borderBottom: "2px solid red", ...look }}',
  );
  const gradientText = { background: "linear-gradient(red, blue)", "-webkit-background-clip": "text" };
  expect(tailwindClassAttribute(gradientText, "look")).toBe(
    ' style={{ background: "linear-gradient(red, blue)", WebkitBackgroundClip: "text", ...look }}',
  );
});

function componentBoards(mains: readonly DesignNodeInput[], ...layersByBoard: (readonly DesignNodeInput[])[]) {
  const trees = [mains, ...layersByBoard].map((children) => normalizeArtboard({ id: "root", children }));
  const artboards = refreshInstances(
    new Map(trees.map((tree, index) => [index === 0 ? "kit" : `board-${index}`, tree])),
  );
  const boards = [...artboards.values()].flatMap((tree) => tree ?? []);
  return { nodes: boards.slice(1, 2), boards, mains: (ref: string) => resolveComponentRef(artboards, ref) };
}

test.each(["vue", "svelte"] as const)("all boards have the same files for their %s components", (format) => {
  const card = (id: string, ...words: string[]): DesignNodeInput => ({
    ...{ id, name: "Card", component: true },
    children: words.map((name) => ({ id: `${id}-${name}`, name, text: name })),
  });
  const { boards, mains } = componentBoards(
    [card("plan", "title", "price"), card("person", "name")],
    [
      { id: "free", instanceOf: "kit/plan", overrides: { "plan-title": { text: "Free" } } },
      { id: "ada", instanceOf: "kit/person" },
    ],
    [
      { id: "bob", instanceOf: "kit/person", overrides: { "person-name": { text: "Bob" } } },
      { id: "paid", instanceOf: "kit/plan", overrides: { "plan-price": { text: "$9" } } },
    ],
  );
  const [, first = [], second = []] = boards.map((board) => {
    return code(format, [board], { boards, mains }).split(/^(?=<!-- Card2?\.)/m);
  });
  expect(first).toHaveLength(3);
  expect(second[0]).toMatch(/<Card2 .*Bob.*\n.*<Card .*\$9/);
  expect(
    second
      .slice(1)
      .map((file) => file.trim())
      .sort(),
  ).toEqual(
    first
      .slice(1)
      .map((file) => file.trim())
      .sort(),
  );
});

test("in compose, a text that is set by instances leaves room for the switch beside it", () => {
  const setting = { id: "setting", name: "Setting", component: true, style: { display: "flex" } };
  const { nodes, mains } = componentBoards(
    [{ ...setting, children: [{ id: "label", text: "Label" }, frame("switch")] }],
    [{ id: "sounds", instanceOf: "kit/setting", overrides: { label: { text: "Sounds for new messages" } } }],
  );
  expect(code("compose", nodes, { mains })).toContain("weight(1f, fill = false)");
});

test("components get names of their own, and one that holds itself ends", () => {
  const mainComponent = (id: string) => ({
    id,
    name: "Card",
    component: true,
    children: [{ id: `${id}-words`, text: id }],
  });
  const looped = {
    ...mainComponent("loop"),
    children: [{ id: "inside", instanceOf: "kit/loop", children: [{ id: "end", text: "End" }] }],
  };
  const instances = ["one", "two", "loop"].map((id) => ({ id: `use-${id}`, instanceOf: `kit/${id}` }));
  const { nodes, mains } = componentBoards([mainComponent("one"), mainComponent("two"), looped], instances);
  expect(code("react", nodes, { mains }).match(/<\w*Card\w* /g)).toEqual(["<Card ", "<Card2 ", "<Card3 "]);
  expect(code("react", nodes, { mains, name: "Card" }).match(/function \w+/g)).toHaveLength(4);
  // A page file of Next.js may only export the page.
  expect(code("react", nodes, { mains }).match(/^export/gm)).toHaveLength(1);
  expect(code("swiftui", nodes, { mains })).toContain("Card2View()");
});

test("the variants of a button keep the font that they inherit from around their set", () => {
  const button = (size: string) => ({ id: size, tag: "button", variant: { size }, children: [text(`${size}-label`)] });
  const set = frame("button", [button("small"), button("large")]);
  const react = code("react", [{ ...set, component: true }], { inherit: { "font-family": "Lora", color: "red" } });
  expect(react.match(/fontFamily: "Lora", color: "red"/g)).toHaveLength(2);
  expect(react).not.toMatch(/(fontFamily|color): "inherit"/);
});

test("each parameter of a React component has a default, from which TypeScript infers its type", () => {
  const main = (id: string, name: string, fields: DesignNodeInput): DesignNodeInput => {
    return { id, name, component: true, properties: [{ name: "Mark", type: "instance", layer: "Mark" }], ...fields };
  };
  const mark = (id: string, icon: string) => ({ id, name: "Mark", instanceOf: `kit/${icon}` });
  const variant = (size: string, icon: string) => {
    return { id: size, name: size, variant: { size }, children: [mark(`${size}-mark`, icon)] };
  };
  const { nodes, mains } = componentBoards(
    [
      main("star", "Star", { children: [text("star-text")] }),
      main("moon", "Moon", { children: [text("moon-text")] }),
      main("card", "Card", { children: [mark("mark", "star"), text("words")] }),
      main("same", "Same", { children: [variant("s", "star"), variant("l", "star")] }),
      main("other", "Other", { children: [variant("small", "star"), variant("large", "moon")] }),
    ],
    [
      { id: "one", instanceOf: "kit/card", overrides: { words: { style: { color: "red" } } } },
      { id: "two", instanceOf: "kit/same" },
      { id: "three", instanceOf: "kit/other" },
    ],
  );
  const source = code("react", nodes, { mains });
  expect(source).toContain("function Card({ style = {}, mark = <Star />, textStyle = {} }) {");
  expect(source).toContain('function Same({ style = {}, size = "s", mark = <Star /> }) {');
  expect(source).toContain('function Other({ style = {}, size = "small", mark = DEFAULT_CONTENT }) {');
});

test("a React component with properties declares the function that the links of components inside it call", () => {
  const linked = { id: "item", name: "Item", component: true, children: [{ ...text("go"), link }] };
  const header: DesignNodeInput = {
    ...{ id: "header", name: "Header", component: true },
    properties: [{ name: "Title", type: "text", layer: "Title" }],
    children: [
      { ...text("title"), name: "Title" },
      { id: "first", instanceOf: "kit/item" },
    ],
  };
  const { mains } = componentBoards([linked, header], []);
  const source = code("react", [mains("kit/header") ?? frame("none")], { mains });
  expect(source).toContain('navigate("home")');
  expect(source.match(/const navigate = /g)).toHaveLength(1);

  const hidden = { ...text("more"), name: "More", hidden: true, link };
  const banner = { id: "banner", component: true, children: [hidden] };
  const properties = [{ name: "Show more", type: "boolean", layer: "More" }] as const;
  const toggled = code("react", [normalizeArtboard({ ...banner, properties })]);
  expect(toggled).toMatch(/^"use client";[\s\S]*const navigate = [\s\S]*onClick=\{\(\) => navigate\("home"\)\}/);
});

test("an instance that is hidden by default keeps its own text when a property shows it", () => {
  const badge = { id: "badge", name: "Badge", component: true, children: [{ ...text("words"), name: "Words" }] };
  const tab: DesignNodeInput = {
    ...{ id: "tab", name: "Tab", component: true },
    properties: [{ name: "Show badge", type: "boolean", layer: "Badge" }],
    children: [
      { id: "mark", name: "Badge", instanceOf: "kit/badge", hidden: true, overrides: { words: { text: "New" } } },
    ],
  };
  const shown = { id: "first", instanceOf: "kit/tab", props: { "Show badge": true } };
  const { nodes, mains } = componentBoards([badge, tab], [shown]);
  expect(code("react", nodes, { mains })).toContain('{showBadge && (\n        <Badge wordsText="New" />\n      )}');
});

test("a text property of an exported main component keeps the line breaks of its text", () => {
  const main: DesignNode = {
    ...frame("card", [{ ...text("title"), text: "Free\ndelivery" }]),
    ...{ component: true, properties: [{ name: "Title", type: "text", layer: "Text" }] },
  };
  const source = code("react", [main]);
  expect(source).toContain('title = "Free\\ndelivery"');
  expect(source).toContain('<div style={{ whiteSpace: "pre-line" }}>{title}</div>');
});

test("in native code, icons of components take the colour around them", () => {
  const icon = { id: "icon", name: "Icon", component: true, children: [inkedIcon] };
  const instance = (id: string) => ({ id, name: id, instanceOf: "kit/icon" });
  const button = { id: "button", style: { color: "#ffffff" }, children: [instance("first")] };
  const { nodes, mains } = componentBoards([icon], [button, instance("second")]);
  expect(code("swiftui", nodes, { mains })).toContain(".fill(.foreground)");
  const compose = code("compose", nodes, { mains });
  expect(compose.match(/LocalContentColor provides .*/g)).toEqual(["LocalContentColor provides Color(0xFFFFFFFF)) {"]);
  expect(compose).toContain("LocalContentColor.current.let { contentColor ->");
  expect(compose).toContain("drawPath(path1, color = contentColor)");
});

test.each([
  ["swiftui", "Color(red: 0.93, green: 0.93, blue: 0.93)"],
  ["compose", "Color(0xFFEEEEEE)"],
] as const)("in %s, instances have the colours of the mode around them", (format, dark) => {
  const label = { id: "label", name: "Label", component: true, children: [text("words", { color: "var(--ink)" })] };
  const instance = { id: "use", instanceOf: "kit/label" };
  const { nodes, mains } = componentBoards([label], [{ id: "panel", mode: "dark", children: [instance] }]);
  expect(code(format, nodes, { mains })).toContain(dark);
});

test("in native code, instances of another size stay calls if their component has layers beside its layout", () => {
  const badge = (id: string, offset: DesignStyle): DesignNodeInput => ({
    id,
    name: id,
    component: true,
    style: { display: "flex", padding: "16px", width: "200px" },
    children: [
      { id: `${id}-title`, text: "Title" },
      { id: `${id}-badge`, text: "New", style: { position: "absolute", top: "8px", ...offset } },
    ],
  });
  const { nodes, mains } = componentBoards(
    [badge("drawn", { left: "150px" }), badge("pinned", { right: "8px" })],
    [
      { id: "one", instanceOf: "kit/drawn", overrides: { "drawn-title": { text: "Other" } } },
      { id: "two", instanceOf: "kit/pinned" },
    ],
  );
  const source = code("swiftui", nodes, { mains });
  expect(source).toContain('DrawnView(textText: "Other")');
  expect(source).toMatch(/struct DrawnView: (?:.*\n){4}\s*ZStack/);
  // Without the box on the canvas, a layer at the right would cover the title.
  expect(source).toMatch(/struct PinnedView: (?:.*\n){2}\s*HStack/);
});
