import type { Page } from "playwright-core";
import type { DesignNode } from "../shared/design/types";
import type { DesignFiles } from "./design";

/** The controls of one section of the properties panel, by their accessible names. */
export function panelSection(page: Page, title: string) {
  const region = page.getByLabel("Properties").getByRole("region", { name: title, exact: true });
  const field = (name: string) => region.getByRole("textbox", { name, exact: true }).last();
  const control = (name: string, role: "button" | "radio" | "switch" = "button") =>
    region.getByRole(role, { name, exact: true });
  return {
    region,
    field,
    control,
    click: (name: string, role?: "radio" | "switch") => control(name, role).first().click(),
    async type(name: string, text: string) {
      await field(name).fill(text);
      await page.keyboard.press("Enter");
    },
    async choose(menu: string, option: string) {
      await control(menu).click();
      await page.getByRole("menuitemradio", { name: option }).first().click();
    },
  };
}

/** A layer of the board "home" as its file has it now. */
export function savedLayer(files: DesignFiles, id: string): DesignNode | undefined {
  const flatten = (node: DesignNode): DesignNode[] => [node, ...(node.children ?? []).flatMap(flatten)];
  return flatten(files.readBoard("home")).find((node) => node.id === id);
}
