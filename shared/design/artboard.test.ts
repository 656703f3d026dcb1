import { expect, test } from "vitest";
import { fitsArtboardLimits, normalizeArtboard, parseArtboard, serializeArtboard } from "./artboard";
import { newDesignId } from "./ids";
import type { DesignNode } from "./types";

const layers = (...children: unknown[]) => normalizeArtboard({ id: "root", children }).children ?? [];
const depthOf = (node: DesignNode): number => (node.children?.[0] ? 1 + depthOf(node.children[0]) : 0);
const nestedLayers = (levels: number): object => ({ children: levels > 0 ? [nestedLayers(levels - 1)] : [] });

test("infers types, and drops what cannot be rendered together with its descendants", () => {
  const kept = layers(
    { children: [] },
    { text: "Hi", onclick: "alert(1)", tag: "script" },
    { type: "image", src: " HTTPS://example.com/a.png " },
    { type: "image", src: "http://example.com/a.png" },
    { type: "image", src: "assets/Équipe de 東京’s 1@2x.png" },
    { type: "image", src: `assets/50% "off" (it's 1).png` },
    { type: "image", src: "assets/caf%c3%a9%20%281%29.png" },
    { type: "image", src: "assets/sub/a.png" },
    { type: "image", src: "assets/..%2fa.png" },
    { type: "image", src: "assets/..%5Ca.png" },
    { type: "image", src: "assets/a\nb.png" },
    { type: "vector", paths: [{ d: "L0 0" }] },
    { type: "group", children: [{ text: "lost" }] },
    {},
    null,
  );
  expect(kept).toStrictEqual([
    { id: expect.stringMatching(/^frame-\w{6}$/), type: "frame", name: "Frame", style: {}, children: [] },
    { id: expect.stringMatching(/^text-/), type: "text", name: "Text", style: {}, text: "Hi" },
    { id: expect.stringMatching(/^image-/), type: "image", name: "Image", style: {}, src: "HTTPS://example.com/a.png" },
    expect.objectContaining({ type: "image", src: "assets/Équipe%20de%20東京’s%201@2x.png" }),
    expect.objectContaining({ type: "image", src: "assets/50%25%20%22off%22%20%28it%27s%201%29.png" }),
    expect.objectContaining({ type: "image", src: "assets/café%20%281%29.png" }),
  ]);
});

test.each([
  [{ transform: "translate(-50%, -50%)" }, { translate: "-50% -50%" }],
  [{ transform: "translateX(-50%) rotate(45deg)" }, { transform: "rotate(45deg)", translate: "-50%" }],
  [{ transform: "translateY(-50%)" }, { translate: "0 -50%" }],
  [{ transform: "translate3d(-50%, 0, 0)" }, { translate: "-50%" }],
  [{ transform: "rotate(45deg) translateX(-50%)" }, null],
  [{ transform: "translate(-50%, 10px)" }, null],
  [{ transform: "translateX(-50%)", scale: "2" }, null],
])("a layer centred with %j is centred with `translate`, unless that could look different", (style, expected) => {
  expect(layers({ text: "", style })[0]?.style).toEqual(expected ?? style);
});

test("the first layer keeps a repeated id, and only layers inside an instance may have long ids", () => {
  const long = "a".repeat(100);
  const [first, second, third, instance] = layers(
    { id: "constructor", text: "" },
    { id: "constructor", text: "" },
    { id: long, text: "" },
    { instanceOf: "board/main", children: [{ id: long, text: "" }] },
  );
  expect([first?.id, instance?.children?.[0]?.id]).toEqual(["constructor", long]);
  expect([second?.id, third?.id]).toEqual([expect.stringMatching(/^text-/), expect.stringMatching(/^text-/)]);
  expect(() => newDesignId("frame", new Set(["frame-000000"]), () => 0)).toThrow("Could not pick a free design id");
});

test("cuts a tree at 5,000 layers and 40 levels, exactly where it no longer fits", () => {
  const boardWithLayers = (count: number) => ({ children: Array.from({ length: count }, () => ({ text: "" })) });
  expect(normalizeArtboard(boardWithLayers(6000)).children).toHaveLength(4999);
  expect(depthOf(normalizeArtboard(nestedLayers(45)))).toBe(40);
  expect(
    [boardWithLayers(4999), boardWithLayers(5000), nestedLayers(40), nestedLayers(41)].map(fitsArtboardLimits),
  ).toEqual([true, false, true, false]);
});

test("keeps component fields only on the layers that they belong to", () => {
  const fields = {
    hidden: false,
    variant: { Size: "Large", Count: 2 },
    properties: [
      { name: "Icon", type: "instance", layer: "Icon", preferred: ["a/b", "a/b", "bad"] },
      { name: "Icon", type: "text", layer: "Label" },
    ],
    props: { Icon: false, Blank: " " },
    overrides: { label: { hidden: false, src: "http://example.com/a.png" }, empty: {}, "Bad Key": { text: "x" } },
    bind: { text: "--title", visible: "--shown" },
  };
  const [main, instance] = layers(
    { ...fields, id: "main", component: true, children: [] },
    { ...fields, id: "copy", instanceOf: "board/main", text: "Hi", link: { to: " back " } },
  );
  expect(main).toMatchObject({ variant: { Size: "Large" }, bind: { visible: "--shown" } });
  expect(main?.properties).toEqual([{ name: "Icon", type: "instance", layer: "Icon", preferred: ["a/b"] }]);
  expect(Object.keys(main ?? {}).join(" ")).toBe("id type name style component variant properties bind children");
  expect(instance?.props).toEqual({ Icon: false });
  expect(instance?.overrides).toEqual({ label: { hidden: false } });
  expect(instance?.link).toEqual({ to: "back", transition: "instant" });
  expect(Object.keys(instance ?? {}).join(" ")).toBe("id type name style text link instanceOf props overrides bind");
});

test("spans must spell the text, or supply it", () => {
  const spans = ["Hello ", { text: "you", bold: true, style: { padding: "4px" }, href: "javascript:alert(1)" }];
  const [supplied, stale, plain] = layers({ spans }, { text: "Changed", spans }, { text: "ab", spans: ["a", "b"] });
  expect(supplied?.text).toBe("Hello you");
  expect(supplied?.spans).toStrictEqual([{ text: "Hello " }, { text: "you", style: { "font-weight": "700" } }]);
  expect([stale?.text, stale?.spans, plain?.spans]).toEqual(["Changed", undefined, undefined]);
});

test("bounds vectors and shaders instead of rejecting them", () => {
  const [vector, frame] = layers(
    {
      type: "vector",
      viewBox: "0,0,-1,5",
      paths: [{ d: " M0 0\n  L5 5 ", fill: "url(#a)", stroke: "var(--a, #fff)", strokeWidth: 1500, opacity: 1 }],
    },
    { children: [], shader: { preset: "mesh", colors: ["#ABC", "red"], speed: "10", scale: 0.1, intensity: 0.123 } },
  );
  expect(vector?.viewBox).toBe("0 0 100 100");
  expect(vector?.paths).toStrictEqual([{ d: "M0 0 L5 5", stroke: "var(--a, #fff)", strokeWidth: 1000 }]);
  expect(frame?.shader).toEqual({
    preset: "mesh",
    colors: ["#aabbcc", "#ffffff"],
    speed: 3,
    scale: 0.2,
    intensity: 0.12,
  });
});

test("a file is stable when it is read and written again", () => {
  const text = serializeArtboard({ type: "text", text: "lost", style: { zIndex: 2, color: "red" } });
  expect(text).toMatch(
    /^\{\n {2}"id": "frame-\w{6}",\n {2}"type": "frame",.*"z-index": "2",.*"children": \[\]\n\}\n$/s,
  );
  expect(serializeArtboard(parseArtboard(text))).toBe(text);
  expect(() => parseArtboard("{")).toThrow("The artboard file is not valid JSON");
  expect(() => parseArtboard("null")).toThrow("That artboard is not a node tree");
});
