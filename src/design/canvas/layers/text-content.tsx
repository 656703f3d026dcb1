// biome-ignore-all lint/suspicious/noArrayIndexKey: lines and runs have no identity and no state

import { hasTextBlocks, lineElement, textLines } from "@shared/design/text-lines";
import type { DesignNode, DesignSpan } from "@shared/design/types";
import { Fragment } from "react";
import { reactStyle } from "../../model/react-style";

/** The content of a text layer that is not being edited. */
export function TextContent({ node }: { node: DesignNode }) {
  if (!hasTextBlocks(node)) {
    if (!node.spans && !node.text?.includes("\n")) return node.text;
    return textLines(node).map((runs, index) => (
      <Fragment key={index}>
        {index > 0 && <br />}
        <SpanRunsView runs={runs} />
      </Fragment>
    ));
  }

  return textLines(node).map((runs, index) => {
    const { tag: Line, style } = lineElement(node, index);
    return (
      <Line key={index} style={reactStyle(style)}>
        {runs.length > 0 ? <SpanRunsView runs={runs} /> : <br />}
      </Line>
    );
  });
}

/** Renders formatted text. Links are only marked and cannot be followed. */
function SpanRunsView({ runs }: { runs: readonly DesignSpan[] }) {
  return runs.map(({ text, style, href }, index) =>
    style || href ? (
      <span key={index} style={style && reactStyle(style)} data-href={href}>
        {text}
      </span>
    ) : (
      text
    ),
  );
}
