import type { Outbox } from "../../outbox/outbox";
import type { Library } from "../library/library";
import type { WebFetcher } from "../web";
import { appTool } from "./app-tool";
import { createBashTool } from "./bash";
import { connectorsCall } from "./connectors-call";
import { edit } from "./edit";
import { glob } from "./glob";
import { grep } from "./grep";
import { list } from "./list";
import { patch } from "./patch";
import { question } from "./question";
import { read } from "./read";
import { sendMessage } from "./send-message";
import { show } from "./show";
import { skill } from "./skill";
import { todoWrite } from "./todo-write";
import type { Tool } from "./tool";
import { createWebFetchTool } from "./web-fetch";
import { createWebSearchTool } from "./web-search";
import { write } from "./write";

/** Looks up tools by name. An unknown name yields a stand-in for an app's tool. */
export interface Toolbox {
  find(name: string): Tool;
  has(name: string): boolean;
}

export function openToolbox(outbox: Outbox, library: Library, fetchUrl: WebFetcher): Toolbox {
  const tools = [
    createBashTool(outbox),
    read,
    write,
    edit,
    patch,
    list,
    glob,
    grep,
    todoWrite,
    question,
    show,
    skill,
    sendMessage,
    createWebSearchTool(library),
    createWebFetchTool(fetchUrl),
    connectorsCall,
  ];
  return {
    find: (name) => tools.find((tool) => tool.name === name) ?? appTool(name),
    has: (name) => tools.some((tool) => tool.name === name),
  };
}
