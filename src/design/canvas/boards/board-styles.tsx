import { keyframesCss } from "@shared/design/animations";
import { elementResetCss } from "@shared/design/element-reset";
import { scopedTokenCss } from "@shared/design/tokens/scoped-token-css";
import { withScreenVariables } from "@shared/design/viewport-units";
import { useContext, useMemo, useState } from "react";
import { DesignSessionContext, useDesignDocument } from "../../session-context";
import { isAssetVariable, withAssetVariables } from "../asset-variables";

const BOARD = ":where([data-design-artboard])";

/** The style sheets for the open design's boards. */
export function BoardStyles() {
  return <BoardStyleSheets tokens={useDesignDocument(({ snapshot }) => snapshot?.tokens ?? "")} />;
}

/** All style sheets that boards need: isolation from the app, the element reset, animations and the tokens. */
export function BoardStyleSheets({ tokens }: { readonly tokens: string }) {
  const [baseCss] = useState(() => [isolationCss(), elementResetCss(BOARD), keyframesCss()].join("\n"));
  const session = useContext(DesignSessionContext);
  const tokenCss = useMemo(
    () => withScreenVariables(withAssetVariables(scopedTokenCss(tokens), session)),
    [tokens, session],
  );
  return (
    <>
      <style>{baseCss}</style>
      {tokenCss && <style>{tokenCss}</style>}
    </>
  );
}

/**
 * Returns CSS that isolates boards from the app's styles. It resets all inherited properties and variables, and keeps
 * the boards' own colours in a contrast theme. It also reverts the parts of the app's element reset that the boards'
 * own reset does not replace. Scrollbars are hidden, because they take up space, and exported pictures have none.
 */
function isolationCss(): string {
  const appVariables = [...document.documentElement.computedStyleMap().keys()].filter(
    (name) => name.startsWith("--") && !isAssetVariable(name),
  );
  return `
    ${BOARD} { all: initial; forced-color-adjust: none; ${appVariables.map((name) => `${name}: initial;`).join(" ")} }
    ${BOARD} :where(button, small, strong) { all: revert; }
    ${BOARD} :where(*) { scrollbar-width: none; scrollbar-color: revert; }`;
}
