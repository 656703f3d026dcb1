import { definition } from "micromark-core-commonmark";
import type { Extension, Tokenizer } from "micromark-util-types";

const LEFT_BRACKET = 91;
/** Matches a URL, a path or a file name, but not a word, an amount or a time. */
const ADDRESS_PATTERN = /^[<#/]|\.[a-z]|[a-z]\/|:\/\//i;

const tokenize: Tokenizer = function (effects, ok, nok) {
  return definition.tokenize.call(
    this,
    effects,
    (after) => {
      const target = this.events.findLast(([, { type }]) => type === "definitionDestination")?.[1];
      if (target && ADDRESS_PATTERN.test(this.sliceSerialize(target))) return ok(after);
      this.parser.defined.pop();
      return nok(after);
    },
    nok,
  );
};

/**
 * Accepts a link definition only if its target looks like an address. In CommonMark, a line such as "[Anna]: Yes." is a
 * definition too, and would disappear from the page.
 */
export const addressDefinitions: Extension = {
  contentInitial: { [LEFT_BRACKET]: { name: "addressDefinition", tokenize } },
  disable: { null: ["definition"] },
};
