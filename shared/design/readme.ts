import { ANIMATION_KEYFRAMES } from "./animations";
import { SPAN_PROPERTIES } from "./spans";
import { TEXT_STYLE_PROPS } from "./text-styles";
import { SHADER_PRESETS } from "./types";

const codeList = (names: readonly string[]) => names.map((name) => `\`${name}\``).join(", ");

const VECTOR_README = `- Vector: \`{ "id", "type": "vector", "name", "style", "viewBox": "0 0 24 24", "paths": [{ "d", "fill"?, "stroke"?, "strokeWidth"?, "fillRule"?, "strokeLinecap"?, "strokeLinejoin"?, "strokeDasharray"? }] }\`. A vector shape for icons, logos, ellipses, lines and pen paths. \`d\` is SVG path data in viewBox units; the shape stretches to the layer's \`width\` and \`height\`, and strokes keep their width. \`fill\` and \`stroke\` are colours or a token such as \`var(--accent)\`, and default to none. Draw icons as vectors, not as images or icon fonts.
- Mask: \`"mask": true\` on a layer with \`position: absolute\` makes it a mask. It is not drawn itself; the absolute layers after it in the same frame show only inside its shape, up to the next mask.
`;

const MEDIA_README = `A frame may have an animated \`shader\` fill: \`"shader": { "preset": "mesh", "colors": ["#0b1020", "#5b8cff"], "speed": 1, "scale": 1, "intensity": 0.5 }\`. \`preset\` is one of ${codeList(SHADER_PRESETS)}; \`colors\` holds two to four hexadecimal colours; \`speed\` is 0 to 3, \`scale\` 0.2 to 4 and \`intensity\` 0 to 1. It draws live behind the frame's children; exports and code get a still gradient in its colours.
Any layer may move with a preset animation in its style: \`"animation": "orvane-fade-in 600ms ease-out 0ms 1 both"\`. The presets are ${codeList(Object.keys(ANIMATION_KEYFRAMES))}. Design supplies their keyframes; never write keyframes rules yourself.
`;

/** The text of `design/README.md`, which explains the format to agents. */
export const DESIGN_README = `# Orvane design

This folder is a design made in Orvane's Design mode. Everything in it is a plain file that you may read and edit.

## Files

- \`design.json\` holds the pages and each page's artboards, with their \`name\`, \`x\`, \`y\`, \`width\` and \`height\` on the canvas. An artboard may have \`layoutGrid\` (\`columns\` and \`rows\`, each with \`count\`, \`gutter\` and \`margin\`, and a \`square\` size) and \`guides\` (\`x\` and \`y\` lists in the artboard's own px). Design draws them over the artboard; they are never part of its CSS.
- \`artboards/<id>.json\` is one artboard: a tree of nodes whose root is the artboard itself.
- \`tokens.css\` (optional) holds CSS variables that every artboard can use, inside a \`:root\` block.
- \`.history/\` is Design's version history, kept by Orvane. Never read, edit, add to or delete from it.

## Nodes

- Frame: \`{ "id", "type": "frame", "name", "tag"?, "style", "children": [] }\`.
- Text: \`{ "id", "type": "text", "name", "tag"?, "style", "text" }\`. Write a line break as \`\\n\`.
- Image: \`{ "id", "type": "image", "name", "style", "src", "alt" }\`. \`src\` is an https address, an inline image data URL, or \`assets/<file>\` for an image in \`design/assets/\`. An image layer with any other source is dropped. Design percent-encodes the name where needed, as in \`assets/photo%20%281%29.png\` for the file \`photo (1).png\`.
${VECTOR_README}
## Styles

\`style\` is real CSS with kebab-case names, for example \`{ "display": "flex", "flex-direction": "column", "gap": "16px", "padding": "24px" }\`. Lay out with flexbox. A child of a frame that is not flex sits at \`"position": "absolute"\` with \`left\` and \`top\`.

Several fills are \`background-image\` layers, top first, over \`background-color\`; a flat colour layer is \`linear-gradient(#ff5500, #ff5500)\`. A second border is a ring in \`box-shadow\` (\`0 0 0 2px #141414\`), before any real shadow. Cards, galleries and dashboards may use a CSS grid: \`"grid-template-columns": "repeat(3, minmax(0, 1fr))"\` with a \`gap\`; a child spans cells with \`"grid-column": "span 2"\`.

## Tags, spans and fonts

\`tag\` (optional) gives a node its meaning: \`h1\` to \`h6\`, \`p\`, \`button\`, \`a\`, \`nav\`, \`header\`, \`footer\`, \`section\`, \`ul\`, \`li\` and similar.

Mixed styles in one text are \`spans\` whose words, joined, are exactly its \`text\`. Each has its own \`style\` (${codeList(SPAN_PROPERTIES)}) and an optional \`href\`: \`"text": "Start free", "spans": [{ "text": "Start " }, { "text": "free", "style": { "font-weight": "700" }, "href": "https://example.com" }]\`. Changing \`text\` alone drops the spans.

Any family of the web-font catalogue works by name in \`font-family\`, and Design loads it. Platform fonts show only where they are installed. Always end a font list with a generic family.

## Ids and flags

Ids are lowercase letters, digits and dashes, unique within the artboard. \`hidden\` and \`locked\` are optional booleans. Scripts, event handlers and raw HTML are never kept.

## Motion

${MEDIA_README}
## Prototype

Any node may carry \`"link": { "to": "<artboard id>", "transition": "instant" }\` (or \`slide\`, \`dissolve\`), which is followed when the node is clicked in Present. The artboard must be on the same page. A link to \`back\` returns to the board before. A page may set \`start\`, the board that Present opens on; otherwise it opens on the page's first board.

## Components

- A frame with \`"component": true\` is a main. A frame with \`"instanceOf": "<board id>/<node id>"\` is an instance: Design copies its look and layers from the main on every change. Edit the main, never inside an instance. An instance's position and size are its own.
- Variants: a main whose child frames carry \`"variant": { "Size": "Large" }\` is a set. Each child is one variant, the first is the default, and all use the same property names.
- \`properties\` on a main: \`[{ "name": "Icon", "type": "boolean", "layer": "Icon" }]\`. A \`boolean\` property shows or hides the layers named by \`layer\`, a \`text\` property fills them, and an \`instance\` property lets an instance swap the nested instance named by \`layer\` for another component, with the \`preferred\` components offered first.
- \`props\` on an instance picks values, \`{ "Size": "Large", "Icon": false }\`, and shows the matching variant. The value of an instance swap is \`"<board id>/<node id>"\`.
- \`overrides\` on an instance change single layers inside it, keyed by the main's layer id, and survive changes to the main: \`{ "label": { "text": "Buy", "style": { "color": "#ffffff" } } }\`. An override's \`style\` holds colours, fills, border, corners, shadow, opacity, type, padding, gap and size; its \`props\`, \`swap\` and \`detached\` serve a nested instance.
- A main may hold instances of other components, but never of itself, not even through another component.

## Token modes

\`tokens.css\` may give the same variables other values per mode: \`[data-mode="dark"] { --surface: #141414; }\`. Mode names are lowercase letters, digits and dashes. An artboard picks a mode with \`mode\` in \`design.json\`, a frame with \`mode\` on the frame (\`default\` for the defaults), and everything inside takes that mode. What a mode leaves out keeps its \`:root\` value.

## Variables

Variables are \`tokens.css\` variables with modes: numbers (used through \`var()\` in gap, padding, corners, sizes, font size and opacity), strings and booleans. A text follows a string variable with \`"bind": { "text": "--headline" }\`; any layer shows or hides by a boolean variable with \`"bind": { "visible": "--show-banner" }\`. Design writes the value into the layer.

## Saved styles

Saved styles live in \`tokens.css\`, so that a layer that uses one follows every change. A colour style is a token holding a colour, used through \`var()\` in a colour, border or gradient stop. A text style is the group of five \`--text-<style>-<property>\` tokens (${codeList(TEXT_STYLE_PROPS)}), used by pointing each of those properties at its token. Style names are lowercase letters, digits and dashes. Use existing styles before new values, and change a style's tokens to restyle everything that uses it.

## Adding an artboard

Add it to a page in \`design.json\` and create its file in \`artboards/\`. The canvas in Orvane shows every change as soon as a file is saved.
`;
