/*
 * Checks which rides `listRides` finds, and in which order, by period, status and search. Each row
 * lays its filters over `NO_FILTERS` and names the expected ids, newest first.
 */
import {expect, test} from 'vitest';
import {sanitizePersistedRideHistory} from '../../store/ride-history';
import {type HistoryFilters, listRides, NO_FILTERS} from './list-rides';

const DAY = 86_400_000;
/**
 * Ten minutes past local midnight, so that "today" taken as the last 24 hours would wrongly find
 * `yesterday`.
 */
const openedAtMs = new Date(2026, 2, 10, 0, 10).getTime();
const midnight = new Date(2026, 2, 10).getTime();

/**
 * Out of order, to put the sorting to work. `week` lies exactly seven days back and still counts,
 * `before` is one millisecond too old.
 */
const rides = sanitizePersistedRideHistory([
  {id: 'week', receivedAtMs: openedAtMs - 7 * DAY, status: 'COMPLETED', text: 'Nội  Bài về Cầu Giấy'},
  {id: 'before', receivedAtMs: openedAtMs - 7 * DAY - 1, phoneNumbers: ['0912345678', '0987 654 321']},
  {id: 'midnight', receivedAtMs: midnight, status: 'ACCEPTED', groupName: 'Sân bay Nội Bài', note: 'Khách quen'},
  {id: 'yesterday', receivedAtMs: midnight - 1, status: 'ACCEPTED', recalled: true},
  {id: 'later', receivedAtMs: openedAtMs + DAY},
]);

// Blanks inside a search count: one finds `midnight`, two find `week`. A phone number must be
// typed from its start and may not run on into the next.
test.each<[Partial<HistoryFilters>, string[]]>([
  [{historyPeriod: 'today'}, ['later', 'midnight']],
  [{historyPeriod: '7d'}, ['later', 'midnight', 'yesterday', 'week']],
  [{}, ['later', 'midnight', 'yesterday', 'week', 'before']],
  [{statusFilter: 'ACCEPTED'}, ['midnight', 'yesterday']],
  [{statusFilter: 'COMPLETED'}, ['week']],
  [{searchQuery: ' noi bai '}, ['midnight']],
  [{searchQuery: 'NỘI  BÀI'}, ['week']],
  [{searchQuery: '654'}, ['before']],
  [{searchQuery: 'quen'}, ['midnight']],
  [{searchQuery: '0912 345 678'}, ['before']],
  [{searchQuery: '+84 912.345'}, ['before']],
  [{searchQuery: '0912 345 678 0987'}, []],
  [{searchQuery: '12 345'}, []],
])('%j finds %j', (filters, ids) => {
  expect(listRides(rides, {...NO_FILTERS, ...filters}, openedAtMs).map(({id}) => id)).toEqual(ids);
});
