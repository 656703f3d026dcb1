import { isDeepEqual } from "@shared/values/deep-equal";
import { filterStyle } from "../../model/components/instance-styles";
import { componentReactSource } from "../../model/components/react-source";
import { jsLiteral } from "../../model/js-literal";
import {
  type CodeLayer,
  type ComponentDefinition,
  type ComponentVariant,
  type Parameter,
  shownLayers,
} from "../code-layer";
import type { ComponentSource } from "../export-source";
import { isInherited } from "../inherited-style";
import type { LayerWriter } from "../markup/html";
import { DEFAULT_CONTENT, jsxWriter, type StyleWriter } from "../markup/jsx";

const NAVIGATE = `// Prototype links: swap in your router here (Next.js: useRouter().push("/" + screen)).
const navigate = (screen = "") => {
  window.location.hash = screen;
};`;

const DEFAULT_CONTENT_SOURCE = `// Stands for the content that a component shows unless you pass another.
const ${DEFAULT_CONTENT} = <></>;`;

/**
 * Writes a React module with the exported component, followed by the components that it uses. These are not exported,
 * because a page file of Next.js may export only the page.
 */
export function reactCode(source: ComponentSource, styleAttributes: StyleWriter): string {
  const { name, roots, definitions, keyframes, fontLinks } = source;
  const write = jsxWriter(styleAttributes);
  const [root] = roots;
  const mainSource = root && roots.length === 1 ? mainComponentSource(name, root, write) : null;
  // Components need a `navigate` function outside the page function if they contain links. Otherwise, the page function
  // declares it, so that it can use the router's hook.
  const sharesNavigate =
    mainSource?.includes(" navigate(") ||
    definitions.some(({ variants }) => linksToBoards(variants.map((variant) => variant.root)));
  const hasOwnNavigate = !sharesNavigate && linksToBoards(roots);
  const layers = [...roots, ...definitions.flatMap(({ variants }) => variants.map((variant) => variant.root))];
  // The source of a main component also contains the hidden layers that a property can show.
  const hasClickHandlers =
    mainSource?.includes(" onClick={") || Array.from(shownLayers(layers)).some(({ link }) => link);
  return [
    hasClickHandlers && `"use client";\n\n`, // Next.js only allows click handlers in modules with this directive.
    keyframes && `/* Add these keyframes to your global CSS for the animations:\n${keyframes}\n*/\n`,
    sharesNavigate && `${NAVIGATE}\n\n`,
    definitions.some(needsDefaultContent) && `${DEFAULT_CONTENT_SOURCE}\n\n`,
    mainSource ?? pageFunction(name, roots, write, hasOwnNavigate),
    ...definitions.map((definition) => `\n${componentFunction(definition, styleAttributes)}\n`),
    fontLinks &&
      `\n// Fonts from Google Fonts: add these to your page's <head> (Next.js: app/layout.tsx).\n${linksAsJsx(fontLinks).replace(/^/gm, "// ")}\n`,
  ]
    .filter(Boolean)
    .join("");
}

function linksAsJsx(links: string): string {
  return links.replaceAll(" crossorigin>", ' crossOrigin="">').replace(/>$/gm, " />");
}

/** Writes the function for an exported main component that has parameters. */
function mainComponentSource(name: string, main: CodeLayer, write: LayerWriter): string | null {
  // The variants are written without the component set around them, so add the styles that they inherit from it.
  const inherited = filterStyle(main.style, isInherited);
  return componentReactSource(name, main, (layer, indent) => {
    if (!layer.variant) return write(layer, indent);
    // The element reset of buttons and headings contains `inherit`, which would now refer to the page.
    const own = filterStyle(layer.style, (property) => layer.style[property] !== "inherit" || !(property in inherited));
    return write({ ...layer, style: { ...inherited, ...own } }, indent);
  });
}

function pageFunction(name: string, roots: readonly CodeLayer[], write: LayerWriter, hasNavigate: boolean): string {
  const isSingle = roots.length === 1;
  const body = roots.map((root) => write(root, isSingle ? "    " : "      ")).filter(Boolean);
  return [
    `export default function ${name}() {`,
    ...(hasNavigate ? [NAVIGATE.replace(/^/gm, "  ")] : []),
    "  return (",
    ...(isSingle ? body : ["    <>", ...body, "    </>"]),
    "  );",
    "}",
    "",
  ].join("\n");
}

function componentFunction({ name, parameters, variants }: ComponentDefinition, styleAttributes: StyleWriter): string {
  const [first, ...others] = variants;
  const slots = new Map(slotsWithOneDefault(variants).map((identifier) => [identifier, ""]));
  const write = jsxWriter(styleAttributes, true, slots);
  const branches = others.flatMap((variant) => [
    `  if (${conditionText(variant)}) {`,
    "    return (",
    write(variant.root, "      "),
    "    );",
    "  }",
  ]);
  const body = first ? write(first.root, "    ") : "    null";
  const list = ["style = {}", ...parameters.map((parameter) => parameterText(parameter, slots))].join(", ");
  return [`function ${name}({ ${list} }) {`, ...branches, ...["  return (", body, "  );", "}"]].join("\n");
}

/**
 * Returns the slots whose default content can be written as the parameter's default value. It must be the same wherever
 * the slot is used, and must not use other parameters: TypeScript cannot infer types from defaults that do.
 */
function slotsWithOneDefault(variants: readonly ComponentVariant[]): string[] {
  const layers = Array.from(shownLayers(variants.map(({ root }) => root)));
  return [...new Set(layers.flatMap(({ code }) => code?.slot ?? []))].filter((slot) => {
    const [first, ...others] = layers.filter(({ code }) => code?.slot === slot);
    const isSame = others.every(
      ({ code, link }) => code?.call && !link && !first?.link && isDeepEqual(code.call, first?.code?.call),
    );
    return (
      isSame && [first, ...others].every((layer) => !(layer?.code?.text || layer?.code?.src || layer?.code?.style))
    );
  });
}

function needsDefaultContent({ parameters, variants }: ComponentDefinition): boolean {
  const slots = slotsWithOneDefault(variants);
  return parameters.some(({ kind, identifier }) => kind === "slot" && !slots.includes(identifier));
}

/** Writes a parameter with its default value, from which TypeScript infers the type. */
function parameterText({ identifier, kind, fallback }: Parameter, slots: ReadonlyMap<string, string>): string {
  if (kind === "style") return `${identifier} = {}`;
  if (kind === "slot") return `${identifier} = ${slots.get(identifier) || DEFAULT_CONTENT}`;
  return fallback === undefined ? identifier : `${identifier} = ${jsLiteral(fallback)}`;
}

function conditionText({ conditions }: ComponentVariant): string {
  return conditions.map(({ identifier, value }) => `${identifier} === ${jsLiteral(value)}`).join(" && ") || "false";
}

function linksToBoards(layers: readonly CodeLayer[]): boolean {
  return Array.from(shownLayers(layers)).some(({ link }) => link && link.to !== "back");
}
