import type { TokenValues } from "../../model/tokens/token-modes";
import type { ComponentDefinition, Parameter } from "../code-layer";
import type { ComponentSource } from "../export-source";
import { swiftString } from "../native/literals";
import { conditionalVariants } from "../native/native-conditions";
import { ANYWHERE, codeBlock, INDENT, PAGE } from "../native/native-style";
import { SWIFT_CONDITIONS, swiftValue, swiftView } from "../native/swift";

export function swiftUiCode({ name, roots, definitions, tokens }: ComponentSource): string {
  const around = roots.length === 1 ? PAGE : ANYWHERE;
  const writeView = (indent: string) =>
    roots.map((root) => swiftView(root, indent, { tokens, parent: "column", around })).filter(Boolean);
  const inBody = INDENT + INDENT;
  const body =
    roots.length === 1
      ? writeView(inBody)
      : [codeBlock("VStack(alignment: .leading, spacing: 0)", writeView(inBody + INDENT), inBody)];
  return [
    "import SwiftUI\n",
    viewStruct(name, [], body),
    `#Preview {\n${INDENT}${name}()\n}\n`,
    ...definitions.map((definition) => componentStruct(definition, tokens)),
  ].join("\n");
}

function viewStruct(name: string, properties: readonly string[], body: readonly string[]): string {
  const lines = properties.length > 0 ? [...properties, ""] : [];
  return `${[`struct ${name}: View {`, ...lines, codeBlock("var body: some View", body, INDENT), "}"].join("\n")}\n`;
}

function componentStruct({ name, parameters, variants }: ComponentDefinition, tokens: TokenValues): string {
  const body = conditionalVariants(variants, INDENT + INDENT, SWIFT_CONDITIONS, (root, indent) =>
    swiftView(root, indent, { tokens, parent: "column" }),
  );
  return viewStruct(
    name,
    parameters.map((parameter) => INDENT + propertyDeclaration(parameter, tokens)),
    [body],
  );
}

function propertyDeclaration({ identifier, kind, fallback }: Parameter, tokens: TokenValues): string {
  if (kind === "slot") return `var ${identifier}: AnyView? = nil`;
  if (kind === "show") return `var ${identifier}: Bool = ${fallback}`;
  const css = String(fallback ?? "");
  if (kind === "color") return `var ${identifier}: Color = ${swiftValue(css, tokens)}`;
  if (kind === "size") return `var ${identifier}: CGFloat = ${swiftValue(css, tokens)}`;
  return `var ${identifier}: String = ${swiftString(css)}`;
}
