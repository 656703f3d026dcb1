import { type ComponentType, memo as memoize } from "react";
import { useObservable } from "../observable/observable";
import { language } from "./translate";

/** Renders the component again when the language changes. Returns the current language. */
export function useLanguage(): ReturnType<typeof language.get> {
  return useObservable(language);
}

/**
 * React's `memo` for components that show texts, or whose children do. The root renders everything again in another
 * language, but that stops at memoised components whose props are the same.
 */
export function memo<Props extends object>(
  Component: ComponentType<Props>,
  isEqual?: (one: Readonly<Props>, other: Readonly<Props>) => boolean,
) {
  function Translated(props: Props) {
    useLanguage();
    return <Component {...props} />;
  }
  return memoize(Translated, isEqual);
}
