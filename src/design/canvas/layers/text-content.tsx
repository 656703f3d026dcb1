// biome-ignore-all lint/suspicious/noArrayIndexKey: lines and runs have no identity and no state
import type { DesignNode, DesignSpan } from "@shared/design/types";
import { Fragment } from "react";
import { reactStyle } from "../../model/react-style";
import { PARAGRAPH_SPACING_VAR, textLines } from "../../model/text-lines";

/** The content of a text layer that is not being edited. */
export function TextContent({ node }: { node: DesignNode }) {
  const isList = node.tag === "ul" || node.tag === "ol";
  const hasSpacing = PARAGRAPH_SPACING_VAR in node.style;
  if (!isList && !hasSpacing) {
    if (!node.spans && !node.text?.includes("\n")) return node.text;
    return textLines(node).map((runs, index) => (
      <Fragment key={index}>
        {index > 0 && <br />}
        <SpanRunsView runs={runs} />
      </Fragment>
    ));
  }

  const Line = isList ? "li" : "span";
  return textLines(node).map((runs, index) => (
    <Line
      key={index}
      style={{
        display: isList ? undefined : "block",
        marginTop: hasSpacing && index > 0 ? `var(${PARAGRAPH_SPACING_VAR})` : undefined,
      }}
    >
      {runs.length > 0 ? <SpanRunsView runs={runs} /> : <br />}
    </Line>
  ));
}

/** A link is only marked, never followed. */
export function SpanRunsView({ runs }: { runs: readonly DesignSpan[] }) {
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
