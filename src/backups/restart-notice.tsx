import { useEffect, useRef } from "react";
import { translate } from "@/lib/language/translate";
import { focusFirstOf, isFocusLost } from "@/lib/overlays/focus";
import { Banner } from "@/ui";

/**
 * Shows that a prepared replacement waits for a restart. Takes keyboard focus if the controls that it replaces had it.
 */
export function RestartNotice() {
  const notice = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (isFocusLost()) focusFirstOf([notice.current]);
  }, []);
  return (
    <div ref={notice} tabIndex={-1} className="outline-none">
      <Banner tone="warning">{translate("backup.restart")}</Banner>
    </div>
  );
}
