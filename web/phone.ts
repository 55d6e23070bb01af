import {now, pace} from './clock'; // First: whatever is loaded later has the phone's time.
import {playNetwork} from './network';
import {meetPeers} from './peer';
import {readPermissions} from './permissions';
import {settleDriver} from './sample-driver';

await Promise.all([meetPeers({now: now(), pace}), readPermissions()]);
playNetwork();
settleDriver();
await import('./played-modules');
await import('./app');
