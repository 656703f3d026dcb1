import type { DesignNode } from "@shared/design/types";
import { createElement } from "react";
import { renderToStaticMarkup } from "react-dom/server";
import { transformWithOxc } from "vite";
import { expect, test } from "vitest";
import { frame, text } from "../../test-design";
import { componentReactSource, propIdentifier } from "./react-source";

function renderLayer(layer: DesignNode, indent: string): string {
  if (!layer.children) return `${indent}<p>${layer.text}</p>`;
  const children = layer.children.map((child) => renderLayer(child, `${indent}  `));
  return [`${indent}<div id="${layer.id}">`, ...children, `${indent}</div>`].join("\n");
}

/** The text and the icon before it have the same name, as the title and the photo of a product often do. */
const variant = (size: string) => {
  const label = [frame(`${size}-icon`), text(`${size}-label`)].map((layer) => ({ ...layer, name: "Label" }));
  return { ...frame(size, [{ ...frame(`${size}-badge`, label), name: "Badge" }]), variant: { class: size } };
};
const MAIN: DesignNode = {
  ...frame("button", [variant("s"), variant("m")]),
  component: true,
  properties: [
    { name: "Label", type: "text", layer: "Label" },
    { name: "Show badge", type: "boolean", layer: "Badge" },
  ],
};

test.each([
  [{}, '<div id="s"><div id="s-badge"><div id="s-icon"></div><p>s-label</p></div></div>'],
  [{ classProp: "m", label: "Go" }, '<div id="m"><div id="m-badge"><div id="m-icon"></div><p>Go</p></div></div>'],
  [{ showBadge: false }, '<div id="s"></div>'],
  [{ classProp: "m", showBadge: false }, '<div id="m"></div>'],
])("the source compiles and renders with %j", async (props, html) => {
  const source = componentReactSource("Button", MAIN, renderLayer) ?? "";
  const { code } = await transformWithOxc(source, "button.jsx", { jsx: { runtime: "classic" } });
  const component = new Function("React", code.replace("export default", "return"))({ createElement });
  expect(renderToStaticMarkup(createElement<object>(component, props))).toBe(html);
});

test("a main without parameters has no source, and identifiers never repeat", () => {
  expect(componentReactSource("Card", { ...frame("card"), component: true }, renderLayer)).toBeNull();
  const taken = new Set<string>();
  const identifiers = ["Label", "label", "3 columns", "__proto__", "?"].map((name) => propIdentifier(name, taken));
  expect(identifiers).toEqual(["label", "label2", "prop3Columns", "proto", "prop"]);
});
