import { type MessageKey, translate } from "@/lib/language/translate";
import { type NamedAction, useNamedAction } from "@/lib/local-api/use-named-action";

type CompanyActionName = "create" | "prepare" | "restore" | "delete" | "schedule";

export interface CompanyAction extends Omit<NamedAction<CompanyActionName>, "run"> {
  /** Like `Action.run`, but a failure shows the text of `failureKey` instead of the error's own message. */
  run<Result>(
    name: CompanyActionName,
    failureKey: MessageKey,
    call: () => Promise<Result>,
    onDone: (response: Result) => void,
  ): Promise<void>;
}

/** Runs the actions of the card and its dialogs, one at a time. */
export function useCompanyAction(): CompanyAction {
  const { run, ...action } = useNamedAction<CompanyActionName>({ title: translate("companyBackup.title") });
  return {
    ...action,
    run: (name, failureKey, call, onDone) =>
      run(
        name,
        () =>
          call().catch(() => {
            throw new Error(translate(failureKey));
          }),
        onDone,
      ),
  };
}
