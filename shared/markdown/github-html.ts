import { gfmHtml } from "micromark-extension-gfm";
import type {} from "micromark-extension-gfm-table"; // Declares the types of the table's data.
import type { HtmlExtension } from "micromark-util-types";
import { githubSyntax } from "./github-syntax";

/** The number of the list item that is being rendered. */
let itemNumber: number | undefined;

/**
 * Keeps the number of each list item as written. Browsers count on from the first one, and would show 3, 7 and 12 as 3,
 * 4 and 5.
 */
const itemNumbersHtml: HtmlExtension = {
  enter: {
    listItemValue(token) {
      itemNumber = Number.parseInt(this.sliceSerialize(token), 10);
      if (this.getData("expectFirstItem") && itemNumber !== 1) this.tag(` start="${itemNumber}"`);
    },
    listItemMarker() {
      // Items written as "1." get no value, so that browsers count the items of a list in which all are written so.
      const value = itemNumber === undefined || itemNumber === 1 ? "" : ` value="${itemNumber}"`;
      itemNumber = undefined;
      // The rest repeats what micromark's own handler does, which this one replaces.
      if (this.getData("expectFirstItem")) this.tag(">");
      else {
        if (this.getData("lastWasTag") && !this.getData("slurpAllLineEndings")) this.lineEndingIfNeeded();
        this.tag("</li>");
        this.setData("slurpAllLineEndings");
      }
      this.lineEndingIfNeeded();
      this.tag(`<li${value}>`);
      this.setData("expectFirstItem");
      this.setData("lastWasTag");
    },
  },
};

/**
 * Fills up a short table row with one wide cell. The extension's own handler adds a cell for each missing column, which
 * could be millions of cells for a small hostile table.
 */
const shortRowsHtml: HtmlExtension = {
  exit: {
    tableRow() {
      const missing = (this.getData("tableAlign")?.length ?? 0) - (this.getData("tableColumn") ?? 0);
      this.lineEndingIfNeeded();
      if (missing > 0) this.tag(`<td colspan="${missing}"></td>`);
      this.lineEndingIfNeeded();
      this.tag("</tr>");
    },
  },
};

/**
 * Keeps the line breaks of a code block right below a list item's text. In a list without blank lines, micromark drops
 * all line endings after that text, and would join the lines of the code.
 */
const codeLinesHtml: HtmlExtension = {
  enter: {
    codeFencedFence() {
      this.setData("slurpAllLineEndings");
    },
  },
};

/** The options for micromark to render what a bot writes as HTML. */
export const githubHtml = {
  extensions: githubSyntax,
  htmlExtensions: [gfmHtml(), itemNumbersHtml, shortRowsHtml, codeLinesHtml],
};
