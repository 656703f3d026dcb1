import type { MessageTable } from "../en";

export const newBot = {
  "newBot.profileFailed":
    "Seu bot foi criado, mas não foi possível aplicar toda a predefinição. Confira as instruções dele nas configurações: {error}",
  "newBot.intro": "Comece com uma função pronta ou do zero. Você pode mudar tudo depois.",
  "newBot.blank": "Bot em branco",
  "newBot.blankDescription": "Sem instruções predefinidas. Envie /setup a ele para definir a função.",
} satisfies MessageTable;
