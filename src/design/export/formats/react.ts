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
import { jsxWriter, type StyleWriter } from "../markup/jsx";

const NAVIGATE = `// Prototype links: swap in your router here (Next.js: useRouter().push("/" + screen)).
const navigate = (screen = "") => {
  window.location.hash = screen;
};`;

/** Writes a React module with the exported component, followed by the components that it uses. */
export function reactCode(source: ComponentSource, styleAttributes: StyleWriter): string {
  const { name, roots, definitions, keyframes, fontLinks } = source;
  const write = jsxWriter(styleAttributes);
  const [root] = roots;
  const mainSource = root && roots.length === 1 ? mainComponentSource(name, root, write) : null;
  // Components need a `navigate` function outside the page function if they contain links. Otherwise, the page function
  // declares it, so that it can use the router's hook.
  const sharesNavigate = mainSource
    ? linksToBoards(roots)
    : definitions.some(({ variants }) => linksToBoards(variants.map((variant) => variant.root)));
  const hasOwnNavigate = !sharesNavigate && linksToBoards(roots);
  const layers = [...roots, ...definitions.flatMap(({ variants }) => variants.map((variant) => variant.root))];
  const hasClickHandlers = Array.from(shownLayers(layers)).some(({ link }) => link);
  return [
    hasClickHandlers && `"use client";\n\n`, // Next.js only allows click handlers in modules with this directive.
    keyframes && `/* Add these keyframes to your global CSS for the animations:\n${keyframes}\n*/\n`,
    sharesNavigate && `${NAVIGATE}\n\n`,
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
  return componentReactSource(name, main, (layer, indent) =>
    write(layer.variant ? { ...layer, style: { ...inherited, ...layer.style } } : layer, indent),
  );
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
  const slotContents = new Map<string, SlotContent[]>();
  const writeVariant = (variant: ComponentVariant, indent: string) => {
    const slots = new Map(slotsUsedOnce(variant).map((identifier) => [identifier, ""]));
    const source = jsxWriter(styleAttributes, true, slots)(variant.root, indent);
    for (const [identifier, content] of slots) {
      slotContents.set(identifier, [...(slotContents.get(identifier) ?? []), { variant, content }]);
    }
    return source;
  };
  const [first, ...others] = variants;
  const body = first ? writeVariant(first, "    ") : "    null";
  const branches = others.flatMap((variant) => [
    `  if (${conditionText(variant)}) {`,
    "    return (",
    writeVariant(variant, "      "),
    "    );",
    "  }",
  ]);
  // Slots come last, because their defaults may refer to other parameters.
  const isSlot = ({ kind }: Parameter) => kind === "slot";
  const list = [
    "style = {}",
    ...parameters.filter((parameter) => !isSlot(parameter)).map(parameterText),
    ...parameters.filter(isSlot).map(({ identifier }) => slotText(identifier, slotContents.get(identifier))),
  ].join(", ");
  return [`export function ${name}({ ${list} }) {`, ...branches, ...["  return (", body, "  );", "}"]].join("\n");
}

/** The default content of a slot in one variant, as JSX. */
interface SlotContent {
  readonly variant: ComponentVariant;
  readonly content: string;
}

function slotsUsedOnce({ root }: ComponentVariant): string[] {
  const slots = Array.from(shownLayers([root])).flatMap(({ code }) => code?.slot ?? []);
  return slots.filter((slot) => slots.indexOf(slot) === slots.lastIndexOf(slot));
}

/** TypeScript infers the types of parameters from their defaults. */
function parameterText({ identifier, kind, fallback }: Parameter): string {
  if (kind === "style") return `${identifier} = {}`;
  return fallback === undefined ? identifier : `${identifier} = ${jsLiteral(fallback)}`;
}

function slotText(identifier: string, [first, ...others]: readonly SlotContent[] = []): string {
  if (!first) return identifier;
  const tests = others
    .filter(({ content }) => content !== first.content)
    .map(({ variant, content }) => `${conditionText(variant)} ? ${content} : `);
  return `${identifier} = ${tests.join("")}${first.content}`;
}

function conditionText({ conditions }: ComponentVariant): string {
  return conditions.map(({ identifier, value }) => `${identifier} === ${jsLiteral(value)}`).join(" && ") || "false";
}

function linksToBoards(layers: readonly CodeLayer[]): boolean {
  return Array.from(shownLayers(layers)).some(({ link }) => link && link.to !== "back");
}
