/* The bounds of the format. Text lengths count UTF-16 code units. */

/** Layers in one board, the root included. */
export const MAX_NODES = 5000;
/** The deepest level of a layer; the root is level 0. */
export const MAX_DEPTH = 40;
export const MAX_TEXT = 20_000;
export const MAX_SPANS = 500;
export const MAX_STYLE_PROPS = 120;
export const MAX_STYLE_VALUE = 2000;
export const MAX_IMAGE_SRC = 4 * 1024 * 1024;
/** Paths in one vector. */
export const MAX_PATHS = 500;
/** Characters of one path's data. */
export const MAX_D = 200_000;
/** Properties of one component, and values of one variant or instance. */
export const MAX_PROPS = 24;

export const MAX_PAGES = 200;
/** Boards in the whole design. */
export const MAX_ARTBOARDS = 500;
/** The longest side of a board, in pixels. */
export const MAX_SIDE = 20_000;
/** How far a board may lie from the origin of its page. */
export const MAX_POSITION = 10 * MAX_SIDE;
/** Guides on one axis of a board. */
export const MAX_GUIDES = 100;

export const MAX_ARTBOARD_BYTES = 2 * 1024 * 1024;
export const MAX_TOKENS_BYTES = 512 * 1024;
export const MAX_ASSET_BYTES = 15 * 1024 * 1024;
export const IMAGE_SIZE_ERROR = "Images can be up to 15 MB";
