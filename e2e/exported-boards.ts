/* Varied boards for the tests of code export. */
import { PNG } from "pngjs";
import { normalizeArtboard } from "../shared/design/artboard";
import { allArtboards, parseManifest, serializeManifest } from "../shared/design/manifest";
import type { DesignArtboard, DesignNode, DesignNodeInput, DesignStyle } from "../shared/design/types";
import { resolveComponentRef } from "../src/design/model/components/component-graph";
import { deriveBoards } from "../src/design/model/document/derive-boards";
import type { BoardFixture } from "./design";
import { frame, placed } from "./design-canvas";

const SIZE = { width: 360, height: 300 };
const SPACING = 40;
const BOARDS_PER_ROW = 4;
const PICTURE = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" width="120" height="80"><rect width="120" height="80" fill="#0ea5e9"/><circle cx="40" cy="40" r="30" fill="#facc15"/></svg>',
)}`;
/** A round logo, which fits into a box of any shape. */
const LOGO = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 100 100"><circle cx="50" cy="50" r="50" fill="#db2777"/></svg>',
)}`;
/** The design's own images by file name. Each has two colours side by side. */
export const EXPORTED_PICTURES: Readonly<Record<string, Buffer>> = {
  "assets/sky.png": twoColorPng([14, 165, 233], [250, 204, 21]),
  "assets/hill.png": twoColorPng([22, 163, 74], [168, 85, 247]),
  "assets/Grüner Hügel (1)@2x.png": twoColorPng([22, 163, 74], [168, 85, 247]),
};

function twoColorPng(...colors: readonly (readonly number[])[]): Buffer {
  const picture = new PNG({ width: 60, height: 40 });
  for (let index = 0; index < 60 * 40; index++) {
    picture.data.set([...(colors[index % 60 < 30 ? 0 : 1] ?? []), 255], 4 * index);
  }
  return PNG.sync.write(picture);
}

/** Text with special characters of template languages, scripts, style sheets and string literals. */
const HOSTILE_TEXT = `{{ 1 + 1 }} {x} </script><b>&amp; $name \${name} \\n "'\` --> */ \u2028 end`;

export const EXPORT_TOKENS = `
:root { --ink: #18181b; --paper: #fafafa; --brand: #2563eb; --accent: var(--brand); --on-accent: var(--paper);
  --text-title-font-size: 22px; --text-title-font-weight: 700; --evil: "</style><script>alert(1)</script>"; }
[data-mode="dark"] { --ink: #fafafa; --paper: #18181b; --brand: #f97316; --text-title-font-size: 18px; }
`;

function text(id: string, words: string, style: DesignStyle = {}, fields: DesignNodeInput = {}): DesignNodeInput {
  return { id, type: "text", name: id, text: words, style, ...fields };
}

const column = (gap: number, style: DesignStyle = {}) => ({
  display: "flex",
  "flex-direction": "column",
  gap: `${gap}px`,
  ...style,
});
const row = (gap: number, style: DesignStyle = {}) => ({ display: "flex", gap: `${gap}px`, ...style });

const ellipse = {
  viewBox: "0 0 100 100",
  paths: [{ d: "M50 0 A50 50 0 1 1 50 100 A50 50 0 1 1 50 0 Z", fill: "#000" }],
};

/** Returns an icon in the colour of the surrounding text. */
const tickIcon = (id: string, style: DesignStyle): DesignNodeInput => ({
  ...{ id, type: "vector", name: "Icon", viewBox: "0 0 24 24", style },
  paths: [
    { d: "M4 12 L10 18 L20 6", stroke: "currentColor", strokeWidth: 4, strokeLinecap: "round" },
    { d: "M2 2 H8 V8 H2 Z", fill: "currentColor" },
  ],
});

const buttonVariant = (size: string, style: DesignStyle): DesignNodeInput => ({
  ...frame(`button-${size}`, row(6, { "align-items": "center", "border-radius": "8px", ...style }), [
    { ...text(`${size}-icon`, "★", { color: "#fde047" }), name: "Icon" },
    { ...text(`${size}-label`, "Buy", { color: "#ffffff", "font-weight": "600" }), name: "Label" },
  ]),
  name: size,
  variant: { class: size },
});

/** The main components that the other boards use. */
const KIT: DesignNodeInput[] = [
  {
    ...frame("button", { ...placed(200, 20, 140, 120), ...column(8) }, [
      buttonVariant("small", { padding: "4px 10px", "background-color": "#2563eb" }),
      buttonVariant("large", { padding: "10px 20px", "background-color": "#db2777", "font-size": "20px" }),
    ]),
    name: "Button",
    component: true,
    properties: [
      { name: "Label", type: "text", layer: "Label" },
      { name: "Show icon", type: "boolean", layer: "Icon" },
    ],
  },
  {
    ...frame(
      "badge",
      { padding: "2px 8px", "background-color": "#dcfce7", "border-radius": "99px", "font-size": "12px" },
      [text("badge-text", "New", { color: "#166534" }), tickIcon("badge-icon", { width: "12px", height: "12px" })],
    ),
    name: "Badge",
    component: true,
  },
  {
    ...frame(
      "card",
      column(6, {
        position: "absolute",
        left: "20px",
        top: "160px",
        width: "150px",
        padding: "12px",
        border: "1px solid #d4d4d8",
      }),
      [
        { ...text("card-title", "Title", { "font-weight": "700" }, { link: { to: "grid" } }), name: "Title" },
        { ...text("card-body", "Some words that wrap", { "font-size": "13px" }), name: "Body" },
        { id: "card-badge", type: "frame", name: "Mark", instanceOf: "kit/badge" },
        { id: "card-action", type: "frame", name: "Action", instanceOf: "kit/button", props: { class: "small" } },
      ],
    ),
    name: "Card",
    component: true,
    properties: [{ name: "Mark", type: "instance", layer: "Mark" }],
  },
  {
    ...frame("photo", { ...placed(200, 160, 140, 100), color: "#db2777", "background-color": "#fce7f3" }, [
      { id: "photo-picture", type: "image", name: "Picture", src: "assets/sky.png", style: placed(10, 10, 90, 60) },
      tickIcon("photo-icon", placed(106, 10, 24, 24)),
      text("photo-words", "Sky", { position: "absolute", left: "10px", top: "74px" }),
    ]),
    name: "Photo",
    component: true,
  },
];

const card = (id: string, fields: DesignNodeInput = {}): DesignNodeInput => ({
  id,
  type: "frame",
  name: "Card",
  instanceOf: "kit/card",
  style: { width: "150px" },
  ...fields,
});

const BOARDS: Record<string, DesignNodeInput & { mode?: string }> = {
  flex: frame("root", column(12, { padding: "20px", "background-color": "#f4f4f5" }), [
    frame("bar", row(8, { "justify-content": "space-between", "align-items": "center" }), [
      text("brand", "Acme", { "font-weight": "700", "font-size": "20px" }),
      text("menu", "Menu", { padding: "4px 8px", border: "1px solid #a1a1aa", "border-radius": "6px" }),
    ]),
    frame("split", row(10), [
      frame("wide", {
        flex: "1",
        height: "80px",
        "background-color": "#2563eb",
        "box-shadow": "0 4px 12px rgba(0, 0, 0, 0.3)",
      }),
      frame("narrow", { width: "90px", padding: "10px", "border-width": "4px", "border-color": "#db2777" }, [
        text("in", "Narrow"),
      ]),
    ]),
    text("last", "Below\nTwo lines", { "letter-spacing": "2px", "line-height": "1.6", "text-align": "right" }),
  ]),
  grid: frame(
    "root",
    { padding: "16px", display: "grid", "grid-template-columns": "repeat(3, 1fr)", gap: "8px 12px" },
    [
      ...["#fecaca", "#fed7aa", "#fef08a", "#bbf7d0"].map((color, index) =>
        frame(`cell-${index}`, { height: "50px", "background-color": color, "border-radius": "4px 12px" }),
      ),
      frame("span", {
        "grid-column": "span 2",
        height: "60px",
        background: "linear-gradient(90deg, #2563eb 0%, #db2777 100%)",
      }),
      frame("full", {
        "grid-column": "1 / -1",
        height: "40px",
        "margin-top": "-4px",
        opacity: "0.5",
        "background-color": "#111",
      }),
    ],
  ),
  masks: frame("root", {}, [
    { id: "hole", type: "vector", mask: true, ...ellipse, style: placed(20, 20, 140, 140) },
    frame("stripes", { ...placed(20, 20, 140, 60), "background-color": "#db2777" }),
    frame("rest", { ...placed(20, 80, 140, 80), "background-color": "#2563eb" }),
    {
      ...frame("round", { ...placed(190, 20, 140, 140), "border-radius": "40px", transform: "rotate(20deg)" }),
      mask: true,
    },
    { id: "photo", type: "image", src: PICTURE, style: { ...placed(190, 20, 140, 140), "object-fit": "cover" } },
  ]),
  modes: {
    mode: "dark",
    ...frame("root", column(10, { padding: "16px", "background-color": "var(--paper)", color: "var(--ink)" }), [
      text("outer", "Dark board", { color: "var(--accent)", "font-size": "var(--text-title-font-size)" }),
      {
        ...frame("light", { padding: "12px", "background-color": "var(--paper)", color: "var(--ink)" }, [
          text("inner", "Light frame", { color: "var(--accent)", "font-size": "var(--text-title-font-size)" }),
          {
            ...frame("again", { padding: "12px", "background-color": "var(--paper)", color: "var(--ink)" }, [
              text("deep", "Dark again", { "border-bottom": "3px solid var(--accent)" }),
            ]),
            mode: "dark",
          },
        ]),
        mode: "default",
      },
    ]),
  },
  tokens: frame("root", column(10, { padding: "16px" }), [
    frame("chip", { padding: "10px", "background-color": "var(--accent)", color: "var(--on-accent)" }, [
      text("chip-text", "Through two tokens"),
    ]),
    text("title", "A text style", {
      "font-size": "var(--text-title-font-size)",
      "font-weight": "var(--text-title-font-weight)",
    }),
    text("fallback", "A fallback", { color: "var(--missing, #16a34a)", "font-family": "var(--missing-font, Lora)" }),
    text("quoted", "Evil", { "font-family": "var(--evil), 'Roboto Mono', monospace" }),
  ]),
  words: frame("root", { padding: "20px", "font-family": '"Lora", serif', "font-size": "18px" }, [
    text(
      "styled",
      "",
      {},
      {
        spans: [
          { text: "Some " },
          { text: "bold", style: { "font-weight": "700", color: "#db2777" } },
          { text: " and " },
          { text: "linked", href: "https://example.test/?a=1&b=2" },
          { text: "\n  then <b>{braces}</b> ", style: { "background-color": "#fef08a" } },
          { text: "end.", style: { "font-style": "italic", "font-size": "26px" } },
        ],
      },
    ),
    text("caps", "uppercase words", {
      "text-transform": "uppercase",
      "text-decoration": "underline",
      "margin-top": "12px",
    }),
    text("pre", "kept   spaces", { "white-space": "pre", "margin-top": "12px" }),
    text("hostile", HOSTILE_TEXT, { "font-size": "14px", "margin-top": "12px" }),
  ]),
  lists: frame("root", column(12, { padding: "20px" }), [
    text("bullets", "One\nTwo\nThree", { "list-style-type": "disc", "padding-inline-start": "24px" }, { tag: "ul" }),
    text(
      "numbers",
      "First\nSecond",
      { "list-style-type": "decimal", "padding-inline-start": "24px", "--paragraph-spacing": "8px" },
      { tag: "ol" },
    ),
    text("paragraphs", "A paragraph\nand the next", { "--paragraph-spacing": "14px" }),
  ]),
  vectors: frame("root", { position: "relative", "--local": "#16a34a" }, [
    {
      id: "disc",
      type: "vector",
      ...ellipse,
      paths: [{ ...ellipse.paths[0], d: ellipse.paths[0]?.d ?? "", fill: "var(--brand)" }],
      style: placed(20, 20, 120, 60),
    },
    {
      id: "lines",
      type: "vector",
      viewBox: "0 0 24 24",
      paths: [
        {
          d: "M4 12 L10 18 L20 6",
          stroke: "var(--local)",
          strokeWidth: 3,
          strokeLinecap: "round",
          strokeLinejoin: "round",
        },
        { d: "M2 2 H22 V22 H2 Z M6 6 H18 V18 H6 Z", fill: "#94a3b8", fillRule: "evenodd", opacity: 0.4 },
        { d: "M0 0 L24 24", stroke: "#dc2626", strokeWidth: 2, strokeDasharray: "4 3" },
      ],
      style: { ...placed(170, 20, 150, 150), "background-color": "transparent" },
    },
    {
      id: "stretched",
      type: "vector",
      ...ellipse,
      paths: [{ d: "M0 0 L100 100 M100 0 L0 100", stroke: "#7c3aed", strokeWidth: 4 }],
      style: { position: "absolute", left: "20px", top: "190px", width: "80%", height: "90px" },
    },
  ]),
  instances: frame("root", row(12, { padding: "16px", "align-items": "flex-start" }), [
    card("one"),
    card("two", {
      overrides: {
        "card-title": { text: "Another {title}" },
        "card-body": { hidden: true },
        "card-badge-badge-text": { text: "Sale" },
        "card-action": { style: { "border-radius": "0px" } },
        card: { style: { "background-color": "#fef9c3" } },
      },
    }),
  ]),
  pictures: frame("root", { position: "relative", background: "linear-gradient(120deg, #ecfeff, #fde68a)" }, [
    frame("cover", {
      ...placed(20, 20, 150, 70),
      background:
        "linear-gradient(rgba(8, 47, 73, 0), rgba(8, 47, 73, 0.8)), url(assets/sky.png) center / cover no-repeat, #ffffff",
      "border-radius": "12px",
    }),
    frame("tiles", {
      ...placed(190, 20, 150, 70),
      ...{
        "background-color": "tomato",
        "background-image": "url('assets/hill.png')",
        "background-repeat": "repeat-x",
      },
    }),
    {
      id: "plain",
      type: "image",
      src: "assets/Grüner Hügel (1)@2x.png",
      style: { ...placed(20, 110, 60, 40), "object-fit": "cover" },
    },
    frame("cropped", {
      ...placed(84, 110, 12, 40),
      background: `url("${LOGO.replaceAll("%20", " ")}") center / cover no-repeat`,
    }),
    frame("inked", { ...placed(100, 110, 60, 40), color: "hsl(200 90% 40%)" }, [
      tickIcon("ink", placed(10, 0, 40, 40)),
    ]),
    frame("converted", { ...placed(190, 110, 150, 40), "background-color": "oklch(0.7 0.15 150)" }),
    { id: "logo", type: "image", src: LOGO, style: placed(200, 115, 90, 30) },
    frame("scrolling", { ...placed(165, 110, 20, 20), "overflow-y": "auto" }, [
      frame("scrolled", { height: "60px", "background-color": "#7c3aed" }),
    ]),
    frame("icon", {
      ...{ ...placed(20, 274, 320, 22), "background-color": "#111111", opacity: "0.5" },
      ...{ "mask-image": `url("${LOGO.replaceAll("%20", " ")}")`, "mask-size": "contain", "mask-repeat": "no-repeat" },
    }),
    text(
      "unmarked",
      "No bullet",
      { position: "absolute", left: "24px", top: "152px", "font-family": "DejaVu Sans", "font-size": "12px" },
      { tag: "ul" },
    ),
    { id: "first", type: "frame", name: "Photo", instanceOf: "kit/photo", style: placed(20, 170, 140, 100) },
    {
      id: "second",
      type: "frame",
      name: "Photo",
      instanceOf: "kit/photo",
      style: placed(190, 170, 140, 100),
      overrides: {
        photo: { style: { color: "#1d4ed8" } },
        "photo-picture": { src: "assets/Grüner Hügel (1)@2x.png" },
        "photo-words": { text: "Hill" },
      },
    },
  ]),
  direction: frame("root", column(10, { padding: "20px", "font-family": "DejaVu Sans" }), [
    text("unaligned", "שלום עולם (1)", { direction: "rtl", "font-size": "20px" }),
    text("mixed", "קפה by Ada, 25% הנחה.", { direction: "rtl", "text-align": "start" }),
    text("left", "מאפייה\nטרייה", { direction: "rtl", "text-align": "left", "background-color": "#dcfce7" }),
    text("centred", "בוקר טוב!", { direction: "rtl", "text-align": "center" }),
    frame("inherits", row(8, { direction: "rtl", "background-color": "#e0e7ff" }), [
      text("one", "אחת"),
      text("two", "שתיים", { flex: "1" }),
    ]),
  ]),
  variants: frame("root", column(10, { padding: "16px", "align-items": "flex-start" }), [
    { id: "a", type: "frame", name: "Button", instanceOf: "kit/button" },
    {
      id: "b",
      type: "frame",
      name: "Button",
      instanceOf: "kit/button",
      props: { class: "large", Label: 'Say "hi" & {go}' },
    },
    {
      id: "c",
      type: "frame",
      name: "Button",
      instanceOf: "kit/button",
      props: { class: "large", "Show icon": false },
      style: { width: "200px" },
    },
    {
      id: "d",
      type: "frame",
      name: "Button",
      instanceOf: "kit/button",
      overrides: { "small-label": { style: { color: "#fde047", "font-size": "24px" } } },
    },
  ]),
  slots: frame("root", row(12, { padding: "16px", "align-items": "flex-start" }), [
    card("swapped", { props: { Mark: "kit/button" } }),
    card("detached", {
      overrides: { "card-badge": { detach: true }, "card-badge-badge-text": { style: { color: "#dc2626" } } },
    }),
  ]),
  elements: frame("root", column(8, { padding: "16px" }), [
    text("heading", "A heading", { "font-size": "24px" }, { tag: "h1" }),
    text("sub", "Not bold, not big", {}, { tag: "h2" }),
    text(
      "push",
      "A button",
      { padding: "10px", "background-color": "#18181b", color: "#ffffff", height: "48px" },
      { tag: "button", link: { to: "flex" } },
    ),
    text("anchor", "A link", { color: "#2563eb" }, { tag: "a", href: "https://example.test/" }),
    {
      ...frame("linked", { padding: "8px", "border-left": "4px solid #db2777" }, [text("linked-text", "Linked block")]),
      link: { to: "flex" },
    },
    text(
      "quote",
      "A quote",
      { width: "50%", padding: "6px", "background-color": "#e4e4e7" },
      { tag: "blockquote", link: { to: "back" } },
    ),
    {
      ...frame("outer-link", row(8, { padding: "4px", "background-color": "#dcfce7" }), [
        text("inner-link", "Inner", {}, { link: { to: "grid" } }),
        text("web-link", "Web", {}, { tag: "a", href: "https://example.test/" }),
        text("beside", "Beside"),
      ]),
      link: { to: "flex" },
    },
    frame("list", { padding: "0" }, [text("item", "An item", {}, { tag: "li" })]),
  ]),
  paint: frame(
    "root",
    { "background-image": `radial-gradient(circle at 30% 30%, #fde68a 0%, #fb7185 100%)`, position: "relative" },
    [
      {
        id: "picture",
        type: "image",
        src: PICTURE,
        alt: 'A "sun" & <sky>',
        style: { ...placed(20, 20, 140, 100), "object-fit": "contain" },
      },
      frame("glass", {
        ...placed(100, 80, 160, 120),
        "background-color": "rgba(255, 255, 255, 0.4)",
        "backdrop-filter": "blur(8px)",
        border: "2px dashed #7c3aed",
        "border-radius": "20px",
      }),
      frame("turned", {
        ...placed(250, 40, 60, 60),
        transform: "rotate(30deg)",
        "background-color": "#14b8a6",
        "mix-blend-mode": "multiply",
      }),
      frame("animated", {
        ...placed(40, 210, 60, 60),
        "background-color": "#111111",
        animation: "orvane-spin 4s linear -0.5s infinite paused",
      }),
      frame("behind", { ...placed(20, 230, 320, 20), "z-index": "-1", "background-color": "#ffffff" }),
    ],
  ),
};

export const EXPORTED_BOARDS: readonly BoardFixture[] = [
  { id: "kit", tree: { children: KIT } },
  ...Object.entries(BOARDS).map(([id, { mode, ...tree }]) => ({ id, ...(mode && { mode }), tree })),
].map((board, index) => ({
  ...SIZE,
  x: (index % BOARDS_PER_ROW) * (SIZE.width + SPACING),
  y: Math.floor(index / BOARDS_PER_ROW) * (SIZE.height + SPACING),
  ...board,
}));

interface ResolvedBoard {
  readonly board: DesignArtboard;
  readonly tree: DesignNode;
}

export function mainsOf(boards: readonly ResolvedBoard[]): (ref: string) => DesignNode | undefined {
  const artboards = new Map(boards.map(({ board, tree }) => [board.id, tree]));
  return (ref) => resolveComponentRef(artboards, ref);
}

/** Returns the boards in the editor's format, which includes the layers of each instance. */
export function resolvedBoards(): ResolvedBoard[] {
  const artboards = new Map(EXPORTED_BOARDS.map(({ id, tree }) => [id, normalizeArtboard({ id: "root", ...tree })]));
  const manifest = parseManifest(serializeManifest({ pages: [{ id: "page", artboards: EXPORTED_BOARDS }] }));
  const snapshot = { manifest, artboards, errors: new Map(), tokens: EXPORT_TOKENS };
  const resolved = deriveBoards(snapshot, snapshot, "reload").artboards;
  return allArtboards(manifest).flatMap((board) => {
    const tree = resolved.get(board.id);
    return tree ? [{ board, tree }] : [];
  });
}
