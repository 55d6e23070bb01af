import {existsSync, mkdirSync, readFileSync, renameSync, writeFileSync} from 'node:fs';
import {dirname} from 'node:path';
import type {Account} from './accounts';

/** Lets accounts outlive the server; without a file they stay in memory. */
export function openAccountFile(file?: string) {
  const accounts = new Map<string, Account>(file && existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')) : []);
  return {
    accounts,
    save() {
      if (!file) return;
      mkdirSync(dirname(file), {recursive: true});
      writeFileSync(`${file}.new`, JSON.stringify([...accounts]), {mode: 0o600});
      renameSync(`${file}.new`, file);
    },
  };
}
