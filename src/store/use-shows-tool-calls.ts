import { useSimpleMode } from "@/lib/layout/simple-mode";
import { useAppStore } from "./hooks";

/** Whether threads show the bots' tool calls. The user can turn that off, and simple mode always hides them. */
export function useShowsToolCalls(): boolean {
  const isSimple = useSimpleMode();
  return useAppStore(({ config }) => config?.features.showToolCalls !== false) && !isSimple;
}
