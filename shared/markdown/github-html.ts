import { gfmHtml } from "micromark-extension-gfm";
import type { HtmlExtension } from "micromark-util-types";
import { githubSyntax } from "./github-syntax";

/** The number of the item that is being written. */
let itemNumber: number | undefined;

/** Keeps the number of each list item. Markdown counts on from the first one: 3, 7 and 12 would become 3, 4 and 5. */
const itemNumbersHtml: HtmlExtension = {
  enter: {
    listItemValue(token) {
      itemNumber = Number.parseInt(this.sliceSerialize(token), 10);
      if (this.getData("expectFirstItem") && itemNumber !== 1) this.tag(` start="${itemNumber}"`);
    },
    listItemMarker() {
      // In a list whose items all begin with "1.", they are counted.
      const value = itemNumber === undefined || itemNumber === 1 ? "" : ` value="${itemNumber}"`;
      itemNumber = undefined;
      // The rest does what micromark does by default.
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

/** The options with which micromark turns what a bot writes into HTML. */
export const githubHtml = { extensions: githubSyntax, htmlExtensions: [gfmHtml(), itemNumbersHtml] };
