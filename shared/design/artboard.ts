/*
 * Converts any input to a layer tree that is safe to render. Invalid parts are dropped or replaced by defaults without
 * an error, so that one bad layer never costs the whole board.
 */

import { fnv1a32 } from "../values/fnv1a32";
import { isRecord } from "../values/is-record";
import { parseJson } from "../values/parse-json";
import { normalizeOverrides, normalizeProperties, normalizeProps, normalizeVariant } from "./component-fields";
import { COMPONENT_REF, INSTANCE_LAYER_ID, isDesignId, MODE_NAME, newDesignId, VARIABLE_NAME } from "./ids";
import { MAX_DEPTH, MAX_NODES, MAX_TEXT } from "./limits";
import { normalizeShader } from "./shader";
import { normalizeSpans } from "./spans";
import { normalizeStyle, safeHref, safeImageSource } from "./style";
import {
  type DesignLink,
  type DesignNode,
  type DesignNodeType,
  type DesignStyle,
  LINK_TRANSITIONS,
  NODE_TYPES,
} from "./types";
import {
  arrayOrEmpty,
  formatJson,
  matchingText,
  normalizeName,
  omitUndefined,
  optionOrUndefined,
  type RawRecord,
  truncated,
  undefinedIfEmpty,
} from "./values";
import { normalizeVector } from "./vector";

/** The elements that a layer may be rendered and exported as. */
export const NODE_TAGS = [
  "div",
  "section",
  "header",
  "footer",
  "nav",
  "main",
  "aside",
  "article",
  "ul",
  "ol",
  "li",
  "form",
  "label",
  "p",
  "span",
  "h1",
  "h2",
  "h3",
  "h4",
  "h5",
  "h6",
  "button",
  "a",
  "strong",
  "em",
  "small",
  "blockquote",
  "figure",
  "figcaption",
] as const;

/**
 * Matches the usual way to centre an absolute element, such as `translate(-50%, -50%)`, at the start of a `transform`.
 */
const CENTERING = /^translate([xy]|3d)?\(\s*(-50%|0[a-z%]*)\s*(?:,\s*(-50%|0[a-z%]*)\s*)?(?:,\s*0[a-z]*\s*)?\)\s*/i;

const DEFAULT_NAMES = { frame: "Frame", text: "Text", image: "Image", vector: "Vector" } as const;
const MAX_ALT = 300;

interface Position {
  /** The ids of all nodes that were kept so far. The set's size also serves as the number of nodes. */
  readonly taken: Set<string>;
  readonly level: number;
  readonly isInInstance: boolean;
  readonly idSource: IdSource;
  /** The id of the parent. */
  readonly parent: string;
}

/** Returns a random number generator for the id of a layer, which is described by `key`. */
type IdSource = (key: string) => () => number;

/**
 * Parses a board's file. Layers with a missing, invalid or repeated id get ids derived from their content. They keep
 * these ids when an agent changes other parts of the file.
 */
export function parseArtboard(text: string, onNewId?: () => void): DesignNode {
  return normalizeArtboard(parseJson(text, "The artboard file is not valid JSON"), stableIds(onNewId));
}

/** Normalises the tree and returns the text of its file. */
export function serializeArtboard(tree: unknown): string {
  return formatJson(normalizeArtboard(tree));
}

/** Returns a new tree whose root is a frame. Layers past `MAX_NODES` or `MAX_DEPTH` are cut off. */
export function normalizeArtboard(raw: unknown, idSource: IdSource = () => Math.random): DesignNode {
  const position = { taken: new Set<string>(), level: 0, isInInstance: false, idSource, parent: "" };
  const root = typeof raw === "object" && raw !== null && normalizeNode({ ...raw, type: "frame" }, position);
  if (!root) throw new Error("That artboard is not a node tree");
  return root;
}

/** Whether a tree is within `MAX_NODES` and `MAX_DEPTH`, so that normalising cuts nothing off. */
export function fitsArtboardLimits(tree: unknown): boolean {
  let count = 0;
  const isWithinLimits = (node: unknown, level: number): boolean =>
    !isRecord(node) ||
    (++count <= MAX_NODES &&
      level <= MAX_DEPTH &&
      arrayOrEmpty(node.children).every((child) => isWithinLimits(child, level + 1)));
  return isWithinLimits(tree, 0);
}

/** Normalises a prototype link. It does not check whether the target board exists. */
function normalizeLink(raw: unknown): DesignLink | undefined {
  if (!isRecord(raw) || typeof raw.to !== "string") return undefined;
  const to = raw.to.trim();
  return isDesignId(to)
    ? { to, transition: optionOrUndefined(LINK_TRANSITIONS, raw.transition) ?? "instant" }
    : undefined;
}

/**
 * Replaces the `transform` that centres a layer with the equivalent `translate`. The editor reads only the latter when
 * it places, aligns or resizes a layer.
 */
export function withCentering(style: DesignStyle): DesignStyle {
  const { transform = "", ...others } = style;
  const [start = "", axis = "", first = "0", second = "0"] = CENTERING.exec(transform) ?? [];
  // Browsers apply these properties before `transform`, so a replacement could look different.
  const isCombined = ["translate", "rotate", "scale"].some((property) => property in style);
  if (!start.includes("-50%") || isCombined) return style;
  const [x, y] = axis.toLowerCase() === "y" ? ["0", first] : [first, second];
  const rest = transform.slice(start.length);
  return { ...others, ...(rest && { transform: rest }), translate: y === "-50%" ? `${x} ${y}` : x };
}

function normalizeNode(raw: unknown, position: Position): DesignNode | undefined {
  if (!isRecord(raw) || position.level > MAX_DEPTH || position.taken.size >= MAX_NODES) return undefined;
  const type = nodeType(raw);
  const content = type && nodeContent(type, raw);
  if (!type || !content) return undefined;

  const { idSource } = position;
  const isFrame = type === "frame";
  const isComponent = isFrame && raw.component === true;
  const instanceOf = matchingText(COMPONENT_REF, raw.instanceOf);
  const id = claimId(raw, type, position);
  const isInInstance = position.isInInstance || !!instanceOf;
  const below = { ...position, level: position.level + 1, isInInstance, parent: id };
  return omitUndefined({
    id,
    type,
    name: normalizeName(raw.name, DEFAULT_NAMES[type]),
    tag: typeof raw.tag === "string" ? optionOrUndefined(NODE_TAGS, raw.tag.toLowerCase()) : undefined,
    style: withCentering(normalizeStyle(raw.style)),
    ...content,
    mask: (raw.mask === true && type !== "text") || undefined,
    href: safeHref(raw.href),
    link: normalizeLink(raw.link),
    hidden: raw.hidden === true || undefined,
    locked: raw.locked === true || undefined,
    component: isComponent || undefined,
    instanceOf,
    variant: isFrame ? normalizeVariant(raw.variant) : undefined,
    properties: isComponent ? normalizeProperties(raw.properties) : undefined,
    props: instanceOf ? normalizeProps(raw.props) : undefined,
    overrides: instanceOf ? normalizeOverrides(raw.overrides, (tree) => normalizeDetached(tree, idSource)) : undefined,
    mode: isFrame ? matchingText(MODE_NAME, raw.mode) : undefined,
    bind: normalizeBindings(raw.bind, type),
    shader: isFrame ? normalizeShader(raw.shader) : undefined,
    children: isFrame ? arrayOrEmpty(raw.children).flatMap((child) => normalizeNode(child, below) ?? []) : undefined,
  });
}

/**
 * Normalises the layers of a detached instance. They keep the ids of the main component, so their ids only have to be
 * unique among themselves.
 */
function normalizeDetached(raw: unknown, idSource: IdSource): DesignNode | undefined {
  return normalizeNode(raw, { taken: new Set(), level: 1, isInInstance: true, idSource, parent: "" });
}

function nodeType(raw: RawRecord): DesignNodeType | undefined {
  if (raw.type !== undefined) return optionOrUndefined(NODE_TYPES, raw.type);
  if (Array.isArray(raw.children)) return "frame";
  if (typeof raw.text === "string" || Array.isArray(raw.spans)) return "text";
  return matchingText(COMPONENT_REF, raw.instanceOf) ? "frame" : undefined;
}

/** Normalises the members that a layer's type requires. Returns undefined if nothing of the layer could be rendered. */
function nodeContent(type: DesignNodeType, raw: RawRecord): Partial<DesignNode> | undefined {
  switch (type) {
    case "frame":
      return {};
    case "text": {
      const text = truncated(raw.text, MAX_TEXT) ?? "";
      return normalizeSpans(raw.spans, text) ?? { text };
    }
    case "image": {
      const src = safeImageSource(raw.src);
      return src ? { src, alt: truncated(raw.alt, MAX_ALT) } : undefined;
    }
    case "vector":
      return normalizeVector(raw);
  }
}

function claimId(raw: RawRecord, type: DesignNodeType, { taken, isInInstance, idSource, parent }: Position): string {
  const wanted = isDesignId(raw.id) ? raw.id : isInInstance && matchingText(INSTANCE_LAYER_ID, raw.id);
  const newId = () => newDesignId(type, taken, idSource(`${parent}/${raw.id ?? `${raw.name} ${raw.text}`}`));
  const id = wanted && !taken.has(wanted) ? wanted : newId();
  taken.add(id);
  return id;
}

/** Derives the ids of layers from their content, so that each parse of a file gives the same ones. */
function stableIds(onNewId?: () => void): IdSource {
  const counts = new Map<string, number>();
  return (key) => {
    onNewId?.();
    const count = counts.get(key) ?? 0;
    counts.set(key, count + 1);
    let attempt = 0;
    return () => fnv1a32(`${key} ${count} ${attempt++}`) / 2 ** 32;
  };
}

function normalizeBindings(raw: unknown, type: DesignNodeType): DesignNode["bind"] {
  if (!isRecord(raw)) return undefined;
  const text = type === "text" ? matchingText(VARIABLE_NAME, raw.text) : undefined;
  return undefinedIfEmpty(omitUndefined({ text, visible: matchingText(VARIABLE_NAME, raw.visible) }));
}
