import { useEffect, useState } from "react";
import { type ShowTheme, themeFromCss } from "./show-theme";

/** The app's current theme, for framed pages. It updates when the skin changes. */
export function useThemeVariables(): ShowTheme {
  const [theme, setTheme] = useState(readTheme);
  useEffect(() => {
    const observer = new MutationObserver(() => setTheme(readTheme()));
    observer.observe(document.documentElement, { attributeFilter: ["data-skin", "class", "style"] });
    return () => observer.disconnect();
  }, []);
  return theme;
}

function readTheme(): ShowTheme {
  const style = getComputedStyle(document.documentElement);
  const isLight = style.getPropertyValue("--code-color-scheme").trim() === "light";
  return themeFromCss((name) => style.getPropertyValue(name), isLight ? "light" : "dark");
}
