import type { MessageTable } from "../en";

export const botSetup = {
  "botSetup.ideas": "Ideias de configuração",
  "botSetup.optional": "Formas opcionais de personalizar este bot. Você já pode começar a conversar.",
  "botSetup.withBot": "Configurar com o bot",
  "botSetup.help": "Ele faz algumas perguntas e ajuda você a configurar.",
} satisfies MessageTable;
