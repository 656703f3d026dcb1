import { useEffect, useRef } from "react";
import { type MessageKey, translate } from "@/lib/language/translate";
import { type NamedAction, useNamedAction } from "@/lib/local-api/use-named-action";

type CompanyActionName = "create" | "prepare" | "restore" | "delete" | "schedule";

export interface CompanyAction extends Omit<NamedAction<CompanyActionName>, "run"> {
  /**
   * Does nothing while an earlier run is in progress. A failure shows the text of `failureKey`, never its own.
   * `onDone` runs once the controls are enabled again, so that a dialog it closes can return focus to them. It is skipped
   * if the component is gone by then.
   */
  run<Result>(
    name: CompanyActionName,
    failureKey: MessageKey,
    call: () => Promise<Result>,
    onDone: (response: Result) => void,
  ): Promise<void>;
}

/** The one action of the card and its dialogs that may run at a time. */
export function useCompanyAction(): CompanyAction {
  const { run, ...action } = useNamedAction<CompanyActionName>();
  const isMounted = useRef(true);
  useEffect(() => {
    isMounted.current = true;
    return () => {
      isMounted.current = false;
    };
  }, []);
  return {
    ...action,
    async run(name, failureKey, call, onDone) {
      let finish = () => {};
      await run(name, async () => {
        const response = await call().catch(() => {
          throw new Error(translate(failureKey));
        });
        finish = () => onDone(response);
      });
      if (isMounted.current) finish();
    },
  };
}
