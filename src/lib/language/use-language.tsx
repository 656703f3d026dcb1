import {
  type ComponentProps,
  type ComponentType,
  type LazyExoticComponent,
  memo as memoize,
  type ReactElement,
  lazy as reactLazy,
} from "react";
import { useObservable } from "../observable/observable";
import { reloadIfOutdated } from "../updates/outdated-page";
import { language, loadLaterMessages } from "./translate";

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

/** A failed component is loaded again no sooner than this: React first renders it once more, to raise the error. */
const RETRY_AFTER_MS = 1000;

/**
 * React's `lazy`, which also loads the texts that the first screen does not need. After a failure, the next use tries
 * again, or the page reloads if it is outdated.
 */
// biome-ignore lint/suspicious/noExplicitAny: as in React's own type, for components with any props
export function lazy<Component extends ComponentType<any>>(
  load: () => Promise<{ readonly default: Component }>,
): (props: ComponentProps<Component>) => ReactElement {
  let Current = start();

  function start(): LazyExoticComponent<Component> {
    return reactLazy(async () => {
      try {
        const [module] = await Promise.all([load(), loadLaterMessages()]);
        return module;
      } catch (error) {
        if (await reloadIfOutdated()) return new Promise<never>(() => {}); // nothing changes until the page is gone
        setTimeout(() => {
          Current = start();
        }, RETRY_AFTER_MS);
        throw error;
      }
    });
  }
  return (props) => <Current {...props} />;
}
