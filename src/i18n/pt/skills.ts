import type { MessageTable } from "../en";

export const skills = {
  "skills.learned.hintOn": "Salve a verificação de um bot como habilidade no cartão Verificação ou importe uma abaixo.",
  "skills.learned.hintOff":
    "A criação de habilidades está desativada, mas as habilidades que você já ativou continuam sob seu controle aqui.",
} satisfies MessageTable;
