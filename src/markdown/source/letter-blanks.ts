import type { Extension } from "mdast-util-from-markdown";

/** Shows a line such as `_ _ _ _` (blanks for the letters of a word) as text instead of a horizontal rule. */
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
