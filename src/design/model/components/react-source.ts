/* Code export of main components: each one with variants or properties becomes a React function component. */
import type { DesignNode } from "@shared/design/types";
import { jsLiteral } from "../js-literal";
import { mapChildren, withFields } from "../layer-tree";
import { firstFreeName } from "../tokens/style-names";
import { instancePropertyControls, type PropertyControl } from "./edit-instance";
import { controlsLayer } from "./property-layers";
import { ownValue, variantsOf } from "./variants";

/** Writes a layer as JSX lines. A text layer without formatting must be written on one line. */
export type RenderLayer = (layer: DesignNode, indent: string) => string;

interface Parameter {
  readonly identifier: string;
  readonly control: PropertyControl;
  /** Whether this is a toggle or text property that controls the layer. */
  readonly controls: (layer: DesignNode) => boolean;
}

/** Names that cannot be used for a parameter: JavaScript's reserved words, and the two props that React reserves. */
const RESERVED = new Set(
  `arguments await break case catch class const continue debugger default delete do else enum eval export extends false
  finally for function if implements import in instanceof interface let new null package private protected public return
  static super switch this throw true try typeof var void while with yield key ref`.split(/\s+/),
);

/** Converts a property's name to an unused identifier, and adds that to `taken`. */
export function propIdentifier(name: string, taken: Set<string>): string {
  const words = name.match(/[a-z0-9]+/gi) ?? ["prop"];
  const camelCase = words
    .map((word, index) => (index === 0 ? word.charAt(0).toLowerCase() : word.charAt(0).toUpperCase()) + word.slice(1))
    .join("");
  const base = RESERVED.has(camelCase) ? `${camelCase}Prop` : camelCase.replace(/^(?=\d)/, "prop");
  const identifier = firstFreeName(base, (candidate) => taken.has(candidate), "");
  taken.add(identifier);
  return identifier;
}

/**
 * Returns the source of a React component; null if the node is not a main component or has nothing that could become a
 * parameter.
 */
export function componentReactSource(name: string, main: DesignNode, render: RenderLayer): string | null {
  const taken = new Set<string>();
  const parameters = instancePropertyControls(main)
    .filter(({ kind }) => kind !== "instance")
    .map((control) => {
      const property = main.properties?.find(({ name: known }) => known === control.name);
      const controls = (layer: DesignNode) => property !== undefined && controlsLayer(main, property, layer);
      return { identifier: propIdentifier(control.name, taken), control, controls };
    });
  if (!main.component || parameters.length === 0) return null;

  const axes = parameters.flatMap(({ identifier, control }) =>
    control.kind === "variant" ? [{ identifier, ...control }] : [],
  );
  const comment = axes.map(({ identifier, options }) => `${identifier}: ${options.map(jsLiteral).join(" | ")}`);
  const defaults = parameters.map(
    ({ identifier, control }) =>
      `${identifier} = ${jsLiteral(control.kind === "text" ? control.placeholder : control.value)}`,
  );
  const [first = main, ...others] = variantsOf(main);
  const branches = others.flatMap((variant) => {
    const tests = axes.map((axis) => `${axis.identifier} === ${jsLiteral(ownValue(variant.variant, axis.name) ?? "")}`);
    return [
      `  if (${tests.join(" && ")}) {`,
      "    return (",
      renderJsx(variant, "      ", parameters, render),
      "    );",
      "  }",
    ];
  });
  return [
    ...(comment.length > 0 ? [`// ${comment.join("; ")}`] : []),
    `export default function ${name}({ ${defaults.join(", ")} }) {`,
    ...branches,
    ...["  return (", renderJsx(first, "    ", parameters, render), "  );", "}", ""],
  ].join("\n");
}

/** Renders the tree with placeholders for the values that depend on parameters, then replaces those by expressions. */
function renderJsx(root: DesignNode, indent: string, parameters: readonly Parameter[], render: RenderLayer): string {
  const content = JSON.stringify(root);
  const marker = firstFreeName("PROPERTY", (candidate) => content.includes(candidate), "");
  const parameterFor = (layer: DesignNode, kind: PropertyControl["kind"]) =>
    parameters.findLast((parameter) => parameter.control.kind === kind && parameter.controls(layer));
  const toggles: { readonly identifier: string; readonly layer: DesignNode }[] = [];

  function withPlaceholders(source: DesignNode): DesignNode {
    const text = source.type === "text" && parameterFor(source, "text");
    const style = { ...(source.text?.includes("\n") && { "white-space": "pre-line" }), ...source.style };
    const layer = text
      ? withFields(source, { style, text: `${marker}TEXT${text.identifier}${marker}`, spans: undefined })
      : mapChildren(source, withPlaceholders);
    const toggle = parameterFor(source, "boolean");
    if (!toggle) return layer;
    toggles.push({ identifier: toggle.identifier, layer: withFields(layer, { hidden: undefined }) });
    return { id: layer.id, type: "text", name: layer.name, style: {}, text: `${marker}TOGGLE${toggles.length - 1}` };
  }

  function writeLayer(layer: DesignNode, at: string): string {
    return render(layer, at)
      .replace(new RegExp(`${marker}TEXT(\\w+?)${marker}`, "g"), "{$1}")
      .replace(new RegExp(`^([ \\t]*).*${marker}TOGGLE(\\d+).*$`, "gm"), (line, spaces: string, index: string) => {
        const toggle = toggles[Number(index)];
        return toggle
          ? `${spaces}{${toggle.identifier} && (\n${writeLayer(toggle.layer, `${spaces}  `)}\n${spaces})}`
          : line;
      });
  }
  return writeLayer(mapChildren(root, withPlaceholders), indent);
}
