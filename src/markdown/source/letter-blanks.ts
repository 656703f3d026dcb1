import type { Extension } from "mdast-util-from-markdown";

/** Keeps a line such as `_ _ _ _`, the missing letters of a word. CommonMark makes it a thematic break. */
export const letterBlankExtension: Extension = {
  exit: {
    thematicBreak(token) {
      const value = this.sliceSerialize(token).trimEnd();
      const node = this.stack.at(-1);
      if (node && /^_\s/.test(value)) {
        Object.assign(node, { type: "paragraph", children: [{ type: "text", value, position: node.position }] });
      }
      this.exit(token);
    },
  },
};
