import { ignored } from "@shared/errors/ignored";
import { Copy, Minus, Square, X } from "lucide-react";
import { useEffect, useState } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { useWindowChrome } from "@/lib/capabilities/use-capabilities";
import { translate } from "@/lib/language/translate";
import { IconButton } from "@/ui";

/** Minimize, maximize and close buttons for a window without a native title bar. */
export function WindowCaptionButtons() {
  const { windowsCaption, noDragStyle } = useWindowChrome();
  const [isMaximized, setMaximized] = useState(false);
  const controls = desktopBridge()?.windowControls;
  useEffect(() => {
    controls
      ?.state()
      .then(({ maximized }) => setMaximized(maximized), ignored("only the maximize icon depends on this state"));
    return controls?.onMaximizedChanged(setMaximized);
  }, [controls]);
  if (!windowsCaption || !controls) return null;
  const windowAction = (ask: () => Promise<void>) => () =>
    void ask().catch(ignored("the user sees that the window has not changed"));
  return (
    <div className="fixed top-0 right-0 z-70 flex" style={noDragStyle}>
      <IconButton icon={<Minus />} label={translate("window.minimize")} onClick={windowAction(controls.minimize)} />
      <IconButton
        icon={isMaximized ? <Copy /> : <Square />}
        label={translate(isMaximized ? "window.restore" : "window.maximize")}
        onClick={windowAction(controls.toggleMaximize)}
      />
      <IconButton icon={<X />} label={translate("window.close")} onClick={windowAction(controls.close)} />
    </div>
  );
}
