/* The limits of the design format. Text lengths count UTF-16 code units. */

/** The maximum number of layers in one board, including the root. */
export const MAX_NODES = 5000;
/** The maximum nesting level of a layer; the root is at level 0. */
export const MAX_DEPTH = 40;
export const MAX_TEXT = 20_000;
export const MAX_SPANS = 500;
export const MAX_STYLE_PROPS = 120;
export const MAX_STYLE_VALUE = 2000;
export const MAX_IMAGE_SRC = 4 * 1024 * 1024;
/** The maximum number of paths in one vector layer. */
export const MAX_PATHS = 500;
/** The maximum length of one path's data, in characters. */
export const MAX_D = 200_000;
/** The maximum number of properties of a component, and of values in a variant or instance. */
export const MAX_PROPS = 24;

export const MAX_PAGES = 200;
export const MAX_ARTBOARDS = 500;
/** The maximum width and height of a board, in pixels. */
export const MAX_SIDE = 20_000;
/** The maximum distance of a board from the origin of its page, in pixels. */
export const MAX_POSITION = 10 * MAX_SIDE;
/** The maximum number of guides on each axis of a board. */
export const MAX_GUIDES = 100;

export const MAX_ARTBOARD_BYTES = 2 * 1024 * 1024;
export const MAX_TOKENS_BYTES = 512 * 1024;
/** The maximum number of modes that are read from `tokens.css`, besides the default one. */
export const MAX_TOKEN_MODES = 200;
export const MAX_ASSET_BYTES = 15 * 1024 * 1024;
export const IMAGE_SIZE_ERROR = "Images can be up to 15 MB";
