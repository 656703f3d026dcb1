import { type ComponentType, type LazyExoticComponent, memo as memoize, lazy as reactLazy } from "react";
import { useObservable } from "../observable/observable";
import { loadChunks } from "../updates/chunk-errors";
import { language, loadLaterMessages } from "./translate";

/** Returns the current language and re-renders the component when it changes. */
export function useLanguage(): ReturnType<typeof language.get> {
  return useObservable(language);
}

/**
 * React's `memo` for components that show texts, or whose children do. A language change re-renders the app from its
 * root, which React's own `memo` would stop at components with unchanged props.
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

/** React's `lazy`, which also loads the texts that the first screen does not need. */
// biome-ignore lint/suspicious/noExplicitAny: as in React's own type, for components with any props
export function lazy<Component extends ComponentType<any>>(
  load: () => Promise<{ readonly default: Component }>,
): LazyExoticComponent<Component> {
  return reactLazy(async () => {
    const [module] = await loadChunks(() => Promise.all([load(), loadLaterMessages()]));
    return module;
  });
}
