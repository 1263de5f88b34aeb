import type { SQLiteDatabase } from "expo-sqlite";
import { createSerialQueue } from "@/base/serial-queue";

export type Value = string | number | null;

/** SQL, and what stands in for its question marks. */
export type Statement = [sql: string, ...values: Value[]];

/**
 * Runs statements in their order, all of them or none, and gives the rows of the last one. When a browser tab closes
 * meanwhile, they may run a second time: use only statements that can be repeated without harm.
 */
export type Database = <Row>(...statements: Statement[]) => Promise<Row[]>;

/** There is one connection for everybody, so statements that belong together have it to themselves. */
export function shareConnection(db: Pick<SQLiteDatabase, "getAllAsync" | "withTransactionAsync">): Database {
  const inTurn = createSerialQueue();
  return <Row>(...statements: Statement[]) =>
    inTurn(async () => {
      let rows: Row[] = [];
      const runAll = async () => {
        for (const [sql, ...values] of statements) rows = await db.getAllAsync<Row>(sql, values);
      };
      await (statements.length === 1 ? runAll() : db.withTransactionAsync(runAll));
      return rows;
    });
}
