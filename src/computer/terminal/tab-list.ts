export type TerminalStatus = "starting" | "connected" | "closed" | "error";

export interface TerminalTab {
  readonly id: number;
  readonly title: string;
  readonly status: TerminalStatus;
  /** The working folder once connected, or the error text. */
  readonly detail: string;
}

/** The terminal tabs. There is always at least one, and ids are never reused. */
export interface TabList {
  readonly tabs: readonly TerminalTab[];
  readonly activeId: number;
  readonly nextId: number;
}

export type TabAction =
  | { readonly type: "new" | "next" | "previous" }
  | { readonly type: "activate" | "close"; readonly id: number }
  | { readonly type: "update"; readonly id: number; readonly change: Partial<TerminalTab> };

/** Whether the tab has no running shell and none is starting. */
export function hasEnded({ status }: TerminalTab): boolean {
  return status === "closed" || status === "error";
}

export const FIRST_TAB_LIST: TabList = withNewTab({ tabs: [], activeId: 0, nextId: 1 });

export function tabListReducer(list: TabList, action: TabAction): TabList {
  switch (action.type) {
    case "new":
      return withNewTab(list);
    case "next":
      return activateNeighbour(list, 1);
    case "previous":
      return activateNeighbour(list, -1);
    case "activate":
      return { ...list, activeId: action.id };
    case "close":
      return withoutTab(list, action.id);
    case "update":
      return { ...list, tabs: list.tabs.map((tab) => (tab.id === action.id ? { ...tab, ...action.change } : tab)) };
  }
}

function withNewTab({ tabs, nextId: id }: TabList): TabList {
  return {
    tabs: [...tabs, { id, title: `Shell ${id}`, status: "starting", detail: "" }],
    activeId: id,
    nextId: id + 1,
  };
}

function withoutTab(list: TabList, id: number): TabList {
  const tabs = list.tabs.filter((tab) => tab.id !== id);
  const successor = tabs[list.tabs.findIndex((tab) => tab.id === id)] ?? tabs.at(-1);
  if (!successor) return withNewTab({ ...list, tabs });
  return { ...list, tabs, activeId: id === list.activeId ? successor.id : list.activeId };
}

function activateNeighbour(list: TabList, step: 1 | -1): TabList {
  const { tabs, activeId } = list;
  const neighbour = tabs.at((tabs.findIndex(({ id }) => id === activeId) + step) % tabs.length);
  return { ...list, activeId: neighbour?.id ?? activeId };
}
