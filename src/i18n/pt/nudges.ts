import type { MessageTable } from "../en";

export const nudges = {
  "nudges.label.nice": "Muito bem",
  "nudges.label.tip": "Dica",
  "nudges.dismiss": "Dispensar",
  "nudges.gotIt": "Entendi",
  "nudges.tips.plan": "Digite / na caixa de mensagem: com /plan, o bot apresenta os passos dele e espera o seu OK.",
  "nudges.tips.mascot": "Toque no rosto de um bot no topo do chat para ver o que ele está fazendo e do que ele cuida.",
  "nudges.tips.goals": "Dê a um bot algo para cuidar em Responsabilidades e ele dará notícias por conta própria.",
  "nudges.tips.quick":
    "Pergunte a qualquer bot de qualquer lugar: pressione o atalho da troca rápida e digite @nome e sua pergunta.",
  "nudges.tips.today":
    "Hoje (nas ferramentas da barra lateral) mostra o que precisa de você, quem está trabalhando e o que vem a seguir.",
  "nudges.tips.branch":
    "Quer levar uma resposta por outro caminho? Use “Branch from here” na mensagem para iniciar uma nova conversa a partir dali.",
  "nudges.tips.quiet":
    "Defina um horário silencioso em Configurações para que os bots continuem trabalhando sem mostrar avisos à noite.",
  "nudges.milestones.firstGoal": "Seu primeiro objetivo permanente. Daqui em diante, seu bot cuida dele.",
  "nudges.milestones.firstRoutine": "Sua primeira rotina. A partir de agora, ela roda sozinha.",
  "nudges.milestones.tenThreads": "Já são dez conversas. Seus bots estão aprendendo como você trabalha.",
  "nudges.milestones.team": "Uma equipe de três. Experimente um chat em grupo para que trabalhem juntos.",
} satisfies MessageTable;
