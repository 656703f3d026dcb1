import { parseFragment, serialize } from "parse5";
import { expect, test } from "vitest";
import { normalizeArtboard } from "../artboard";
import { htmlToNodes } from "./reader";
import { parseStyleText } from "./style-text";
import { svgToVector } from "./svg-reader";
import { nodeToHtml } from "./writer";

test("a tree survives the round trip through HTML, apart from its hidden layers", () => {
  const path = {
    d: "M0 0L9 9",
    fill: "var(--ink)",
    stroke: "#f00",
    strokeWidth: 2,
    strokeLinecap: "round",
    opacity: 0.4,
  };
  const visible = [
    {
      id: "title",
      tag: "a",
      href: "#top",
      spans: ["a < b ", { text: "& c", italic: true, href: "https://a.example" }],
    },
    { id: "photo", type: "image", src: "assets/a.png", alt: 'The "one"', link: { to: "next", transition: "slide" } },
    {
      id: "icon",
      type: "vector",
      mask: true,
      viewBox: "0 0 9 9",
      style: { width: "9px", height: "9px" },
      paths: [path],
    },
  ];
  const root = {
    id: "root",
    tag: "section",
    mode: "dark",
    style: { "font-family": '"A; B", serif' },
    shader: { preset: "aurora", colors: ["#123456"] },
  };
  const html = nodeToHtml(normalizeArtboard({ ...root, children: [...visible, { text: "secret", hidden: true }] }));
  expect(html).toContain("background-image: radial-gradient(at 18% 22%, #ffffff 0px, transparent 55%)");
  expect(html).toContain('\n  <a data-node="title" href="#top">a &lt; b <a href="https://a.example" style=');
  expect(normalizeArtboard(htmlToNodes(html)[0])).toEqual(normalizeArtboard({ ...root, children: visible }));
});

test("layers stay inside their frame when a browser parses their HTML", () => {
  const paragraph = { tag: "p", children: [{ text: "Posted" }, { tag: "a", text: "Noor" }] };
  const nested = ["li", "a", "button", "form", "h2"].map((tag) => {
    const reply = { tag, children: [{ text: "Thanks!" }] };
    return { tag, children: [{ text: "Hello" }, reply, { children: [reply] }] };
  });
  const html = nodeToHtml(normalizeArtboard({ children: [paragraph, ...nested] }));
  expect(serialize(parseFragment(html))).toBe(html);
});

test.each([
  ["<p>one\n two <br> three</p>", [{ type: "text", tag: "p", text: "one two\nthree" }]],
  [
    "<p> a <strong> b</strong>&nbsp;<i>c </i></p>",
    [{ text: "a b c", spans: [{ text: "a " }, { style: { "font-weight": "700" } }, { text: " " }, { text: "c" }] }],
  ],
  ['<div style="display:flex">a <b>b</b> c</div>', [{ type: "frame", children: [{ text: "a" }, {}, { text: "c" }] }]],
  ["<td>Hello<div>World</td>after</p>", [{ children: [{ text: "Hello" }, { text: "World" }] }, { text: "after" }]],
  ["<!DOCTYPE html><html><head><title>x</title></head><!-- <p> --><script>a</script><body>1 < 2", [{ text: "1 < 2" }]],
  ['<?xml version="1.0"?>\n<svg viewBox="0 0 9 9"><path d="M0 0h9"/></svg>', [{ type: "vector" }]],
  ['<?xml:namespace prefix="o" /><p>Memo</p>', [{ text: "Memo" }]],
  ['<img src="http://example.com/a.png"><hr><p title="a > b"></p>', [{ type: "frame", tag: "p", children: [] }]],
  ["&AMP; &NBSP; &#x41;&#66; &#0; &constructor; &lt", [{ text: "& AB &#0; &constructor; &lt" }]],
  ["<p>Caf&eacute; &Eacute;CLAIR &euro;4 &frac12; &amp;euro;</p>", [{ text: "Café ÉCLAIR €4 ½ &euro;" }]],
])("reads %s", (html, layers) => {
  expect(htmlToNodes(html)).toMatchObject(layers);
});

test.each(["<div>", "<a ", '<a "', "<!--", "<b>x</i>", "<svg><g>", "<!doctype"])(
  "reads 2 MB of unclosed %s without stalling or overflowing the stack",
  (piece) => {
    const children = htmlToNodes(piece.repeat(2_000_000 / piece.length));
    expect(normalizeArtboard({ children }).children?.length).toBeLessThanOrEqual(1);
  },
  30_000,
);

test("splits a style attribute only at semicolons outside quotes and parentheses", () => {
  const style = parseStyleText("COLOR: blue; background: url(data:image/png;base64,AA); : x; color: red !important");
  expect(Object.entries(style)).toEqual([
    ["color", "red"],
    ["background", "url(data:image/png;base64,AA)"],
  ]);
});

test("converts SVG shapes to paths with their inherited paint", () => {
  const vector = svgToVector(`<svg width="2em" viewBox="0,0,24,24" stroke="currentColor" style="opacity: .5">
    <defs><g><circle r="9"/></g></defs>
    <g color="#0f0" style="fill: url(#gradient)"><rect width="4" height="2" rx="3"/></g>
    <line x2="5" stroke-width="2" stroke-dasharray="3 1"/><circle r="0"/>
    <polygon points="1,1 2,2 3" stroke-width="3" vector-effect="non-scaling-stroke"/><text>no</text>
  </svg>`);
  expect(vector?.style).toEqual({ opacity: ".5", width: "32px", height: "32px" });
  expect(vector?.paths).toEqual([
    {
      d: "M2 0H2A2 1 0 0 1 4 1V1A2 1 0 0 1 2 2H2A2 1 0 0 1 0 1V1A2 1 0 0 1 2 0Z",
      fill: "#000000",
      stroke: "#0f0",
      strokeWidth: 1.33,
    },
    { d: "M0 0L5 0", fill: "none", stroke: "#000000", strokeWidth: 2.67, strokeDasharray: "4 1.333" },
    { d: "M1 1L2 2Z", fill: "#000000", stroke: "#000000", strokeWidth: 3 },
  ]);
  expect(svgToVector('<svg><path d="M0 0L1 1"/></svg>')).toBeUndefined();
  const faded = svgToVector('<svg viewBox="0 0 9 9" opacity=".3"><path d="M0 0L1 1"/></svg>');
  expect(faded).toMatchObject({ style: { opacity: ".3" }, paths: [{ d: "M0 0L1 1" }] });
});

test.each([
  ['<g opacity=".5"><path d="M0 0h9" opacity=".4"/></g>', 0.2],
  ['<g fill-opacity=".2"><path d="M0 0h9"/></g>', 0.2],
  ['<path d="M0 0h9" fill="none" stroke="red" style="stroke-opacity: .3" fill-opacity=".5"/>', 0.3],
  // A path has one opacity for its fill and its stroke.
  ['<path d="M0 0h9" stroke="red" fill-opacity=".5"/>', undefined],
])("reads the opacity of %s", (shapes, opacity) => {
  expect(svgToVector(`<svg viewBox="0 0 9 9">${shapes}</svg>`)?.paths?.[0]?.opacity).toBe(opacity);
});

test.each([
  { size: 'height="1em"', style: { width: "60px", height: "16px" } },
  { size: 'width="25.4mm"', style: { width: "96px", height: "25.6px" } },
  { size: 'width="100%" height="100%"', style: { width: "90px", height: "24px" } },
])("an SVG with $size has its size and proportions", ({ size, style }) => {
  expect(svgToVector(`<svg ${size} viewBox="0 0 90 24"><path d="M0 0L1 1"/></svg>`)?.style).toEqual(style);
});
