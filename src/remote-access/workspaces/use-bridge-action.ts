import { bridgeErrorText } from "@/lib/bridge/bridge-error";
import { type Action, useAction } from "@/lib/local-api/use-action";

/** Like `useAction`, but for calls to the desktop shell: it removes the technical prefix from their errors. */
export function useBridgeAction(): Action {
  const action = useAction({ title: "Workspaces", fallbackError: "The desktop app could not do that. Try again." });
  return {
    ...action,
    run: (work, onDone) =>
      action.run(async (attemptId) => {
        try {
          return await work(attemptId);
        } catch (failure) {
          throw new Error(bridgeErrorText(failure));
        }
      }, onDone),
  };
}
