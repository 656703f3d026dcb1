import { keyframesCss } from "@shared/design/animations";
import { elementResetCss } from "@shared/design/element-reset";
import { scopedTokenCss } from "@shared/design/tokens/scoped-token-css";
import { useContext, useMemo, useState } from "react";
import { DesignSessionContext, useDesignDocument } from "../../session-context";
import { isAssetVariable, withAssetVariables } from "../asset-variables";

const BOARD = ":where([data-design-artboard])";

/** The styles of the open design's boards. */
export function BoardStyles() {
  return <BoardStyleSheets tokens={useDesignDocument(({ snapshot }) => snapshot?.tokens ?? "")} />;
}

/** Everything that boards need from style sheets: isolation from the app, the reset, animations and the tokens. */
export function BoardStyleSheets({ tokens }: { readonly tokens: string }) {
  const [baseCss] = useState(() => [isolationCss(), elementResetCss(BOARD), keyframesCss()].join("\n"));
  const session = useContext(DesignSessionContext);
  const tokenCss = useMemo(() => withAssetVariables(scopedTokenCss(tokens), session), [tokens, session]);
  return (
    <>
      <style>{baseCss}</style>
      {tokenCss && <style>{tokenCss}</style>}
    </>
  );
}

/**
 * Keeps the app's styles out of boards: whatever a board would inherit, variables included, and what the app's own
 * reset sets on elements beyond the design reset.
 */
function isolationCss(): string {
  const appVariables = [...document.documentElement.computedStyleMap().keys()].filter(
    (name) => name.startsWith("--") && !isAssetVariable(name),
  );
  return `
    ${BOARD} { all: initial; ${appVariables.map((name) => `${name}: initial;`).join(" ")} }
    ${BOARD} :where(button, small, strong) { all: revert; }
    ${BOARD} :where(*) { scrollbar-width: revert; scrollbar-color: revert; }`;
}
