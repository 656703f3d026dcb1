import type { MessageTable } from "../en";

export const skills = {
  "skills.learned.hintOn":
    "Enregistrez la vérification effectuée par un bot comme compétence depuis la carte Vérification, ou importez-en une ci-dessous.",
  "skills.learned.hintOff":
    "La rédaction de compétences est désactivée, mais celles que vous avez déjà activées restent sous votre contrôle ici.",
} satisfies MessageTable;
