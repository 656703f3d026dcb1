import { styleText } from "@shared/design/html/style-text";
import { escapeAttribute } from "@shared/values/escape-html";
import { jsLiteral } from "../../model/js-literal";
import { type CallArgument, type ComponentDefinition, type ComponentVariant, calledNames } from "../code-layer";
import type { ComponentSource } from "../export-source";
import { escapeBraces, htmlWriter, INDENT, type TemplateSyntax } from "../markup/html";

const SYNTAX: TemplateSyntax = {
  text: (identifier) => `{${identifier}}`,
  attribute: (name, identifier) => ` ${name}={${identifier}}`,
  style: (own, identifier) => ` style="${escapeBraces(escapeAttribute(own))}${own && " "}{${identifier}}"`,
  condition: (identifier, content, indent) => `${indent}{#if ${identifier}}\n${content}\n${indent}{/if}`,
  slot: (identifier, content, indent) =>
    `${indent}{#if ${identifier}}\n${indent}${INDENT}{@render ${identifier}()}\n${indent}{:else}\n${content}\n${indent}{/if}`,
  click: (statement) => ` onclick={(event) => { ${statement} }}`,
  call({ name, arguments: values }, style, slots, indent) {
    const start = `${indent}<${name}${values.map(attributeFor).join("")}${style}`;
    if (slots.length === 0) return `${start} />`;
    const snippets = slots.flatMap(({ identifier, content }) => [
      `${indent}${INDENT}{#snippet ${identifier}()}`,
      content,
      `${indent}${INDENT}{/snippet}`,
    ]);
    return [`${start}>`, ...snippets, `${indent}</${name}>`].join("\n");
  },
};

const write = htmlWriter(SYNTAX);

/** Writes Svelte components. Each one after the first belongs in a file of its own, whose name is in a comment. */
export function svelteCode({ roots, definitions, keyframes, fontLinks }: ComponentSource): string {
  const markup = roots.map((root) => write(root)).filter(Boolean);
  const globalKeyframes = keyframes.replaceAll("@keyframes ", "@keyframes -global-");
  return [
    scriptElement(importsOf(calledNames(roots))),
    `${markup.join("\n")}\n`,
    keyframes && `\n<style>\n${globalKeyframes}\n</style>\n`,
    fontLinks && `\n<svelte:head>\n${fontLinks}\n</svelte:head>\n`,
    ...definitions.map((definition) => `\n<!-- ${definition.name}.svelte -->\n${componentFile(definition)}`),
  ].join("");
}

function componentFile({ parameters, variants, uses }: ComponentDefinition): string {
  const props = parameters.map(({ identifier, kind, fallback = "" }) =>
    kind === "slot" ? identifier : `${identifier} = ${jsLiteral(fallback)}`,
  );
  const declaration = `let { ${['style = ""', ...props].join(", ")} } = $props();`;
  return `${scriptElement([...importsOf(uses), declaration])}${branches(variants)}\n`;
}

function branches([first, ...others]: readonly ComponentVariant[]): string {
  if (!first) return "";
  if (others.length === 0) return write(first.root);
  const tested = others.flatMap((variant, index) => [
    `{${index > 0 ? ":else if" : "#if"} ${conditionText(variant)}}`,
    write(variant.root, INDENT),
  ]);
  return [...tested, "{:else}", write(first.root, INDENT), "{/if}"].join("\n");
}

function conditionText({ conditions }: ComponentVariant): string {
  return conditions.map(({ identifier, value }) => `${identifier} === ${jsLiteral(value)}`).join(" && ");
}

function attributeFor(argument: CallArgument): string {
  if (argument.kind === "slot") return "";
  const value = argument.kind === "style" ? styleText(argument.value) : argument.value;
  return ` ${argument.identifier}={${jsLiteral(value)}}`;
}

function scriptElement(lines: readonly string[]): string {
  return lines.length > 0 ? `<script>\n${lines.map((line) => INDENT + line).join("\n")}\n</script>\n\n` : "";
}

function importsOf(names: readonly string[]): string[] {
  return names.map((name) => `import ${name} from "./${name}.svelte";`);
}
