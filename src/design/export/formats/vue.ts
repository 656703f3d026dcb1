import { styleText } from "@shared/design/html/style-text";
import { escapeAttribute } from "@shared/values/escape-html";
import { jsLiteral } from "../../model/js-literal";
import {
  type CallArgument,
  type ComponentDefinition,
  type ComponentVariant,
  calledNames,
  type Parameter,
} from "../code-layer";
import type { ComponentSource } from "../export-source";
import { htmlWriter, INDENT, type TemplateSyntax } from "../markup/html";

const SYNTAX: TemplateSyntax = {
  importsPictures: true,
  text: (identifier) => `{{ ${identifier} }}`,
  attribute: (name, identifier) => ` :${name}="${identifier}"`,
  style: (own, identifier) => ` :style="${own ? `[${quoteForAttribute(own)}, ${identifier}]` : identifier}"`,
  condition: (identifier, content, indent) =>
    `${indent}<template v-if="${identifier}">\n${content}\n${indent}</template>`,
  slot: (identifier, content, indent) => `${indent}<slot name="${identifier}">\n${content}\n${indent}</slot>`,
  call({ name, arguments: values }, style, slots, indent) {
    const start = `${indent}<${name}${values.map(attributeFor).join("")}${style}`;
    if (slots.length === 0) return `${start} />`;
    const templates = slots.flatMap(({ identifier, content }) => [
      `${indent}${INDENT}<template #${identifier}>`,
      content,
      `${indent}${INDENT}</template>`,
    ]);
    return [`${start}>`, ...templates, `${indent}</${name}>`].join("\n");
  },
};

const PROP_TYPES: Readonly<Partial<Record<Parameter["kind"], string>>> = { show: "Boolean", style: "[String, Object]" };

const write = htmlWriter(SYNTAX);

/**
 * Writes Vue single-file components. Each one after the first belongs in a file of its own, whose name is in a comment.
 */
export function vueCode({ roots, definitions, keyframes, fontLinks }: ComponentSource): string {
  const template = roots.map((root) => write(root, INDENT)).filter(Boolean);
  return [
    scriptSetup(importsOf(calledNames(roots))),
    `<template>\n${template.join("\n")}\n</template>\n`,
    keyframes && `\n<style>\n${keyframes}\n</style>\n`,
    fontLinks && `\n<!-- Fonts from Google Fonts: add these to your page's <head>.\n${fontLinks}\n-->\n`,
    ...definitions.map((definition) => `\n<!-- ${definition.name}.vue -->\n${componentFile(definition)}`),
  ].join("");
}

function componentFile({ parameters, variants: [first, ...others], uses }: ComponentDefinition): string {
  const branches = others.map((variant, index) =>
    conditionalElement(variant, `${index > 0 ? "v-else-if" : "v-if"}="${conditionText(variant)}"`),
  );
  const fallback = first && conditionalElement(first, others.length > 0 ? "v-else" : "");
  const props = parameters.filter(({ kind }) => kind !== "slot").map(propDeclaration);
  const declaration = props.length > 0 ? ["defineProps({", ...props, "});"] : [];
  return [
    scriptSetup([...importsOf(uses), ...declaration]),
    `<template>\n${[...branches, fallback].join("\n")}\n</template>\n`,
  ].join("");
}

function conditionalElement({ root }: ComponentVariant, directive: string): string {
  return write(root, INDENT).replace(/^\s*<[\w-]+/, (tag) => (directive ? `${tag} ${directive}` : tag));
}

function conditionText({ conditions }: ComponentVariant): string {
  return conditions.map(({ identifier, value }) => `${identifier} === ${quoteForAttribute(value)}`).join(" && ");
}

function propDeclaration({ identifier, kind, fallback }: Parameter): string {
  const initial = fallback === undefined ? "" : `, default: ${jsLiteral(fallback)}`;
  return `${INDENT}${identifier}: { type: ${PROP_TYPES[kind] ?? "String"}${initial} },`;
}

function attributeFor(argument: CallArgument): string {
  const name = argument.identifier.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);
  switch (argument.kind) {
    case "slot":
      return "";
    case "show":
      return ` :${name}="${argument.value}"`;
    case "style":
      return ` ${name}="${escapeAttribute(styleText(argument.value))}"`;
    default:
      return ` ${name}="${escapeAttribute(argument.value)}"`;
  }
}

function scriptSetup(lines: readonly string[]): string {
  return lines.length > 0 ? `<script setup>\n${lines.join("\n")}\n</script>\n\n` : "";
}

function importsOf(names: readonly string[]): string[] {
  return names.map((name) => `import ${name} from "./${name}.vue";`);
}

/** Formats a string for an expression inside an attribute. */
function quoteForAttribute(text: string): string {
  const literal = jsLiteral(text).slice(1, -1).replaceAll('\\"', '"').replaceAll("'", "\\'");
  return escapeAttribute(`'${literal}'`);
}
