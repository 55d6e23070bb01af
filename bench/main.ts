/// <reference types="vite/client" />
import {type Comparison, compare, formatTable} from './harness';

process.env.NODE_ENV = 'production'; // Before React is loaded: its development half is slower.
const files = import.meta.glob<Comparison[]>('./*.bench.{ts,tsx}', {import: 'default'});
const comparisons: Comparison[] = [];
for (const load of Object.values(files)) comparisons.push(...(await load())); // One at a time: some play the server.
const head = ['what', 'takes', 'against', 'takes', 'ratio', 'target'];
const rows = [head];
for (const comparison of comparisons) rows.push(await compare(comparison)); // One at a time.
console.log(formatTable(rows));
process.exit(); // The timers of whole apps would go on.
