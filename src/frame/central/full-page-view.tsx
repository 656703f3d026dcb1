import { type ReactNode, Suspense, useState } from "react";
import { AutomationsScreen, ResponsibilitiesScreen, TodayScreen } from "@/automations";
import { type AppAction, type AppState, useAppStore, useDispatch } from "@/store";

type View = AppState["activeView"];

const FULL_PAGE_VIEWS: readonly View[] = ["routines", "responsibilities", "today"];

/** Whether the view replaces the sidebar and the chat. */
export function isFullPageView({ activeView }: Pick<AppState, "activeView">): boolean {
  return FULL_PAGE_VIEWS.includes(activeView);
}

/** The actions that return to the pages from which Automations can be opened. */
const RETURN_ACTIONS: Readonly<Partial<Record<View, AppAction>>> = {
  responsibilities: { type: "showResponsibilities" },
};

export interface FullPageViewProps {
  /** Shown while no full-page view is active. */
  readonly children: ReactNode;
  /** On the phone, returns to the bot list. */
  readonly onBack?: () => void;
}

/** The active full-page view, with its way back. */
export function FullPageView({ children, onBack }: FullPageViewProps) {
  const dispatch = useDispatch();
  const activeView = useAppStore((state) => state.activeView);
  const selectedId = useAppStore((state) => state.selectedId);
  const previousView = usePrevious(activeView);
  const selectBot = (id: string) => dispatch({ type: "select", id });
  const showChat = () => {
    selectBot(selectedId);
    onBack?.();
  };
  const returnAction = RETURN_ACTIONS[previousView];
  const page = {
    routines: (
      <AutomationsScreen onBack={returnAction ? () => dispatch(returnAction) : showChat} onOpenRoom={selectBot} />
    ),
    responsibilities: <ResponsibilitiesScreen onBack={showChat} />,
    today: <TodayScreen onBack={showChat} />,
  }[activeView as string];
  return page ? <Suspense fallback={<main className="flex-1" />}>{page}</Suspense> : children;
}

/** The value before the last change. */
function usePrevious<Value>(value: Value): Value {
  const [values, setValues] = useState({ current: value, previous: value });
  if (values.current !== value) setValues({ current: value, previous: values.current });
  return values.current === value ? values.previous : values.current;
}
