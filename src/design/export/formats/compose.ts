import type { TokenValues } from "../../model/tokens/token-modes";
import { type CodeLayer, type ComponentDefinition, type Parameter, shownLayers } from "../code-layer";
import type { ComponentSource } from "../export-source";
import { composeNode, composeValue, KOTLIN_CONDITIONS, pictureString } from "../native/compose";
import { kotlinString } from "../native/literals";
import { conditionalVariants } from "../native/native-conditions";
import { codeBlock, INDENT, PAGE } from "../native/native-style";

const UI = "androidx.compose.ui";
const IMPORTS = {
  start: [
    ...["background", "border", "layout.*", "shape.RoundedCornerShape"].map(
      (name) => `androidx.compose.foundation.${name}`,
    ),
    ...["LocalContentColor", "Text"].map((name) => `androidx.compose.material3.${name}`),
    ...["Composable", "CompositionLocalProvider"].map((name) => `androidx.compose.runtime.${name}`),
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
      ? composeNode(root, INDENT, { tokens, isRoot: true, around: PAGE })
      : codeBlock(
          "Column(modifier = modifier)",
          roots.map((layer) => composeNode(layer, INDENT + INDENT, { tokens, parent: "column" })).filter(Boolean),
          INDENT,
        );
  return [
    `${importsFor([...roots, ...definitions.flatMap(({ variants }) => variants.map((variant) => variant.root))])}\n`,
    composableFunction(name, [], body),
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

function composableFunction(name: string, parameters: readonly string[], body: string): string {
  const list = [...parameters, "modifier: Modifier = Modifier"].join(", ");
  return `@Composable\n${codeBlock(`fun ${name}(${list})`, [body], "")}\n`;
}

function componentFunction({ name, parameters, variants }: ComponentDefinition, tokens: TokenValues): string {
  return composableFunction(
    name,
    parameters.map((parameter) => parameterText(parameter, tokens)),
    conditionalVariants(variants, INDENT, KOTLIN_CONDITIONS, (root, indent) =>
      composeNode(root, indent, { tokens, isRoot: true }),
    ),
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
