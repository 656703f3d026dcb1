import { type ComponentType, type ReactNode, Suspense, useState } from "react";
import { AutomationsScreen, ResponsibilitiesScreen, TodayScreen } from "@/automations";
import { DeploymentsScreen } from "@/deployments";
import { phoneNav } from "@/lib/phone/phone-nav";
import { MarketplaceScreen } from "@/marketplace";
import { type AppAction, type AppState, useAppStore, useDispatch } from "@/store";

type View = AppState["activeView"];

interface PageProps {
  readonly onBack: () => void;
  /** Opens the chat of a group. */
  readonly onOpenRoom: (id: string) => void;
}

/** The pages that replace the sidebar and the chat. */
const PAGES: Readonly<Partial<Record<View, ComponentType<PageProps>>>> = {
  routines: AutomationsScreen,
  responsibilities: ResponsibilitiesScreen,
  today: TodayScreen,
  deployments: DeploymentsScreen,
  marketplace: MarketplaceScreen,
};

/** Whether the view replaces the sidebar and the chat. */
export function isFullPageView({ activeView }: Pick<AppState, "activeView">): boolean {
  return activeView in PAGES;
}

export interface FullPageViewProps {
  /** Shown while no full-page view is active. */
  readonly children: ReactNode;
}

/** The active full-page view, with a button that leads back. */
export function FullPageView({ children }: FullPageViewProps) {
  const dispatch = useDispatch();
  const activeView = useAppStore((state) => state.activeView);
  const selectedId = useAppStore((state) => state.selectedId);
  const cloudRoom = useAppStore((state) => state.cloudRoom);
  const previousView = usePrevious(activeView);
  const Page = PAGES[activeView];
  if (!Page) return children;

  const openRoom = (id: string) => {
    dispatch({ type: "select", id });
    phoneNav.openChat();
  };
  const returnAction = returnActionOf(activeView, previousView, cloudRoom);
  const goBack = () => dispatch(returnAction ?? { type: "select", id: selectedId });
  return (
    <Suspense fallback={<main className="flex-1" />}>
      <Page onBack={goBack} onOpenRoom={openRoom} />
    </Suspense>
  );
}

/**
 * The action of a page's back button: reopens the view from which the user came. Returns undefined if the button leads
 * to the chat.
 */
function returnActionOf(page: View, from: View, cloudRoom: AppState["cloudRoom"]): AppAction | undefined {
  if (from === "team-map" && (page === "routines" || page === "deployments")) return { type: "showTeamMap" };
  if (page !== "routines") return undefined;
  if (from === "deployments") return { type: "showDeployments" };
  if (from === "marketplace") return { type: "showMarketplace" };
  if (from === "responsibilities") return { type: "showResponsibilities" };
  return from === "room" && cloudRoom ? { type: "openCloudRoom", target: cloudRoom } : undefined;
}

/** The value before its last change. */
function usePrevious<Value>(value: Value): Value {
  const [values, setValues] = useState({ current: value, previous: value });
  if (values.current !== value) setValues({ current: value, previous: values.current });
  return values.current === value ? values.previous : values.current;
}
