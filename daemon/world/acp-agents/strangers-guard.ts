import { newId } from "../../../src/base/random.ts";
import type { AgentSnapshotPayload } from "../../../src/protocol/agent-records.ts";
import type { AgentProgram } from "../agent-providers/agent-program.ts";
import { TurnFailure, type Turn } from "../agents/turn.ts";
import { findStrangersFolder, isBlockedFolder } from "../checkouts/strangers-folders.ts";
import type { Setups } from "../workspaces/setups.ts";
import { findCaution, type Caution } from "./caution.ts";

interface Start {
  agent: AgentSnapshotPayload;
  program: AgentProgram;
  /** As people know it. */
  name: string;
}

interface Question {
  id: string;
  turn: Turn;
  /** Stands for the program in the workspace. */
  key: string;
}

/** Sees to it that agents run nothing of what a stranger's code has for them, before a person has allowed that. */
export class StrangersGuard {
  readonly #setups: Setups;
  /** The programs that may run it all the same, until the daemon ends. */
  readonly #allowed = new Set<string>();
  readonly #questions = new Set<Question>();

  constructor(setups: Setups) {
    this.#setups = setups;
    setups.changes.add(() => this.#answerNeedless());
  }

  /** Asks in the agent's conversation where nothing else keeps its program from it. False after a no. */
  async allows(start: Start, turn: Turn): Promise<boolean> {
    const risk = this.#findRisk(start);
    if (!risk || risk.caution || this.#allowed.has(risk.key)) return true;
    const question = { id: newId(), turn, key: risk.key };
    this.#questions.add(question);
    try {
      const { behavior } = await turn.ask({
        id: question.id,
        kind: "other",
        name: start.name,
        title: `May ${start.name} start here?`,
        description: risk.description,
      });
      if (behavior === "deny") return false;
      this.#allowed.add(risk.key);
      return true;
    } finally {
      this.#questions.delete(question);
      this.#answerNeedless();
    }
  }

  /** How the program is to be started, and what its person has to know of that. Throws where it may not start. */
  prepare(start: Start): Caution & { notice?: string } {
    const risk = this.#findRisk(start);
    if (!risk || this.#allowed.has(risk.key)) return { program: start.program };
    if (!risk.caution) throw new TurnFailure(`${risk.description} Press "Run setup" first, if you trust it.`);
    const notice = `This branch comes from ${risk.source}. Its own instructions and settings for agents wait for "Run setup".`;
    return { ...risk.caution, notice };
  }

  #findRisk({ agent, program, name }: Start) {
    const found = findStrangersFolder(agent.cwd);
    if (!found?.isBlocked) return undefined;
    const source = this.#setups.find(found.workspaceId)?.blockedSource?.headRepository ?? "another repository";
    return {
      key: JSON.stringify([agent.workspaceId ?? found.workspaceId, program.command]),
      source,
      description: `This branch comes from ${source}, and ${name} may run what it finds in it.`,
      caution: findCaution(program, found.path),
    };
  }

  /** One yes is for all who ask the same, and "Run setup" is a yes to everything. */
  #answerNeedless(): void {
    for (const question of this.#questions) {
      const { id, turn, key } = question;
      if (!this.#allowed.has(key) && isBlockedFolder(turn.cwd)) continue;
      this.#questions.delete(question);
      turn.answer(id, { behavior: "allow" });
    }
  }
}
