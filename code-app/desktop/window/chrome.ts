import type { CodeModules } from "@shared/code/desktop-modules";

/** Returns the window's chrome mode. Installed apps ignore the override, which is for development. */
export const resolveChromeMode: CodeModules["chrome"]["resolveChromeMode"] = ({ platform, override, isInstalled }) => {
  if (!isInstalled && (override === "native-mac" || override === "system")) return override;
  return platform === "darwin" ? "native-mac" : "system";
};
