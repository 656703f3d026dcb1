import type { Pixels, TrayMenuItem, TrayOptions } from "../tray-icon";
import type { SessionBus } from "./session-bus";

const WATCHER = "org.kde.StatusNotifierWatcher";
const ITEM = "org.kde.StatusNotifierItem";
const ITEM_PATH = "/StatusNotifierItem";
const MENU = "com.canonical.dbusmenu";
const MENU_PATH = "/MenuBar";

/** Shows a tray icon. Registers it again whenever the desktop's tray restarts. */
export async function showStatusNotifier(bus: SessionBus, options: TrayOptions): Promise<void> {
  exportItem(bus, options);
  exportMenu(bus, options.menu);
  await bus.watchName(WATCHER, async (isOwned) => {
    if (isOwned) {
      const call = { path: "/StatusNotifierWatcher", destination: WATCHER, interface: WATCHER };
      const body = [ITEM_PATH];
      const registration = { ...call, member: "RegisterStatusNotifierItem", signature: "s", body };
      const isRegistered = await bus.call(registration).then(
        () => true,
        () => false,
      );
      options.shown(isRegistered);
    } else options.shown(false);
  });
}

/**
 * Exports the tray icon's object. Every property needs a value: some trays ignore an icon if one property request
 * fails.
 */
function exportItem(bus: SessionBus, { id, tooltip, icon, click }: TrayOptions): void {
  const pixmaps = [[icon.width, icon.height, toArgb(icon)]];
  const description = {
    name: ITEM,
    methods: {
      Activate: ["ii", ""],
      SecondaryActivate: ["ii", ""],
      ContextMenu: ["ii", ""],
      Scroll: ["is", ""],
    },
    signals: { NewIcon: [""], NewTitle: [""], NewToolTip: [""], NewStatus: ["s"] },
    properties: {
      Category: "s",
      Id: "s",
      Title: "s",
      Status: "s",
      WindowId: "i",
      IconThemePath: "s",
      IconName: "s",
      IconPixmap: "a(iiay)",
      OverlayIconName: "s",
      OverlayIconPixmap: "a(iiay)",
      AttentionIconName: "s",
      AttentionIconPixmap: "a(iiay)",
      AttentionMovieName: "s",
      ToolTip: "(sa(iiay)ss)",
      ItemIsMenu: "b",
      Menu: "o",
    },
  } as const;
  bus.export(ITEM_PATH, description, {
    Activate: click,
    SecondaryActivate: click,
    ContextMenu() {},
    Scroll() {},
    Category: "ApplicationStatus",
    Id: id,
    Title: tooltip,
    Status: "Active",
    WindowId: 0,
    IconThemePath: "",
    IconName: "",
    IconPixmap: pixmaps,
    OverlayIconName: "",
    OverlayIconPixmap: [],
    AttentionIconName: "",
    AttentionIconPixmap: [],
    AttentionMovieName: "",
    ToolTip: ["", [], tooltip, ""],
    ItemIsMenu: false,
    Menu: MENU_PATH,
  });
}

type Properties = readonly (readonly [string, readonly [string, unknown]])[];

/** Exports the tray menu. Its layout never changes: item ids are positions starting at 1, and 0 is the menu itself. */
function exportMenu(bus: SessionBus, menu: readonly (TrayMenuItem | "separator")[]): void {
  const propertiesOf = (id: number): Properties => {
    const item = menu[id - 1];
    if (!item) return [["children-display", ["s", "submenu"]]];
    return item === "separator" ? [["type", ["s", "separator"]]] : [["label", ["s", item.label]]];
  };
  const layoutOf = (id: number): readonly unknown[] => {
    const children = id === 0 ? menu.map((_item, index) => ["(ia{sv}av)", layoutOf(index + 1)]) : [];
    return [id, propertiesOf(id), children];
  };
  const handleClick = (id: number, event: string) => {
    const item = menu[id - 1];
    if (event === "clicked" && item && item !== "separator") item.click();
  };
  const description = {
    name: MENU,
    methods: {
      GetLayout: ["iias", "u(ia{sv}av)"],
      GetGroupProperties: ["aias", "a(ia{sv})"],
      GetProperty: ["is", "v"],
      Event: ["isvu", ""],
      EventGroup: ["a(isvu)", "ai"],
      AboutToShow: ["i", "b"],
      AboutToShowGroup: ["ai", "aiai"],
    },
    signals: { ItemsPropertiesUpdated: ["a(ia{sv})a(ias)"], LayoutUpdated: ["ui"], ItemActivationRequested: ["iu"] },
    properties: { Version: "u", TextDirection: "s", Status: "s", IconThemePath: "as" },
  } as const;
  bus.export(MENU_PATH, description, {
    GetLayout: (parent: number) => [1, layoutOf(parent)],
    GetGroupProperties: (ids: readonly number[]) => {
      const wanted = ids.length > 0 ? ids : menu.map((_item, index) => index + 1);
      return wanted.map((id) => [id, propertiesOf(id)]);
    },
    GetProperty: (id: number, name: string) => propertiesOf(id).find(([key]) => key === name)?.[1] ?? ["s", ""],
    Event: handleClick,
    EventGroup(events: readonly (readonly [number, string])[]) {
      for (const [id, event] of events) handleClick(id, event);
      return [];
    },
    AboutToShow: () => false,
    AboutToShowGroup: () => [[], []],
    Version: 3,
    TextDirection: "ltr",
    Status: "normal",
    IconThemePath: [],
  });
}

/** Converts RGBA pixels to the ARGB order that the tray expects. */
function toArgb({ data }: Pixels): Buffer {
  const argb = Buffer.alloc(data.length);
  for (let at = 0; at < data.length; at += 4) {
    argb[at] = data[at + 3] ?? 0;
    argb.set(data.subarray(at, at + 3), at + 1);
  }
  return argb;
}
