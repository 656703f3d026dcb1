import type { TokenValues } from "../../model/tokens/token-modes";
import {
  type CodeLayer,
  type ComponentDefinition,
  type ComponentVariant,
  type Parameter,
  shownLayers,
} from "../code-layer";
import type { ComponentSource } from "../export-source";
import { composeNode, composeValue, pictureString } from "../native/compose";
import { kotlinString } from "../native/literals";
import { codeBlock } from "../native/native-style";

const INDENT = "    ";
const UI = "androidx.compose.ui";
const IMPORTS = {
  start: [
    ...["background", "border", "layout.*", "shape.RoundedCornerShape"].map(
      (name) => `androidx.compose.foundation.${name}`,
    ),
    ...["androidx.compose.material3.Text", "androidx.compose.runtime.Composable"],
    ...["Alignment", "Modifier", "draw.alpha", "draw.clip", "draw.shadow", "geometry.Offset"].map(
      (name) => `${UI}.${name}`,
    ),
    ...["graphics.Brush", "graphics.Color", "layout.ContentScale"].map((name) => `${UI}.${name}`),
  ],
  spans: ["SpanStyle", "buildAnnotatedString", "withStyle"].map((name) => `${UI}.text.${name}`),
  middle: [
    ...["text.font.FontFamily", "text.font.FontStyle", "text.font.FontWeight", "text.style.TextAlign"].map(
      (name) => `${UI}.${name}`,
    ),
    ...["text.style.TextDecoration", "unit.dp", "unit.sp"].map((name) => `${UI}.${name}`),
    "coil.compose.AsyncImage",
  ],
  vectors: [
    "androidx.compose.foundation.Canvas",
    ...["Path", "PathFillType", "StrokeCap", "StrokeJoin", "drawscope.Stroke"].map((name) => `${UI}.graphics.${name}`),
  ],
};

export function composeCode({ name, roots, definitions, tokens }: ComponentSource): string {
  const [root] = roots;
  const body =
    root && roots.length === 1
      ? composeNode(root, INDENT, { tokens, isRoot: true, isStretched: true })
      : codeBlock(
          "Column(modifier = modifier)",
          roots.map((layer) => composeNode(layer, INDENT + INDENT, { tokens, parent: "column" })).filter(Boolean),
          INDENT,
        );
  return [
    `${importsFor([...roots, ...definitions.flatMap(({ variants }) => variants.map((variant) => variant.root))])}\n`,
    composableFunction(name, [], [body]),
    ...definitions.map((definition) => componentFunction(definition, tokens)),
  ].join("\n");
}

function importsFor(layers: readonly CodeLayer[]): string {
  const shown = [...shownLayers(layers)];
  const names = [
    ...IMPORTS.start,
    ...(shown.some(({ spans }) => spans) ? IMPORTS.spans : []),
    ...IMPORTS.middle,
    ...(shown.some(({ type }) => type === "vector") ? IMPORTS.vectors : []),
  ];
  return names.map((name) => `import ${name}\n`).join("");
}

function composableFunction(name: string, parameters: readonly string[], body: readonly string[]): string {
  const list = [...parameters, "modifier: Modifier = Modifier"].join(", ");
  return `@Composable\n${codeBlock(`fun ${name}(${list})`, body, "")}\n`;
}

function componentFunction({ name, parameters, variants }: ComponentDefinition, tokens: TokenValues): string {
  const [first, ...others] = variants;
  const writeVariant = ({ root }: ComponentVariant, indent: string) =>
    composeNode(root, indent, { tokens, isRoot: true });
  if (!first) return "";
  const branches = others.flatMap((variant, index) => [
    `${INDENT}${index > 0 ? "} else " : ""}if (${conditionText(variant)}) {`,
    writeVariant(variant, INDENT + INDENT),
  ]);
  const body =
    others.length > 0
      ? [...branches, `${INDENT}} else {`, writeVariant(first, INDENT + INDENT), `${INDENT}}`]
      : [writeVariant(first, INDENT)];
  return composableFunction(
    name,
    parameters.map((parameter) => parameterText(parameter, tokens)),
    body,
  );
}

function parameterText({ identifier, kind, fallback }: Parameter, tokens: TokenValues): string {
  if (kind === "slot") return `${identifier}: (@Composable () -> Unit)? = null`;
  if (kind === "show") return `${identifier}: Boolean = ${fallback}`;
  const css = String(fallback ?? "");
  if (kind === "color") return `${identifier}: Color = ${composeValue(css, tokens)}`;
  if (kind === "size") return `${identifier}: Float = ${composeValue(css, tokens)}`;
  return `${identifier}: String = ${kind === "src" ? pictureString(css) : kotlinString(css)}`;
}

function conditionText({ conditions }: ComponentVariant): string {
  return conditions.map(({ identifier, value }) => `${identifier} == ${kotlinString(value)}`).join(" && ");
}
