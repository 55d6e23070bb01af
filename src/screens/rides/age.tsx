import {createContext, useContext} from 'react';
import {describeAge} from './ride-facts';

/** The screen's clock. Only what reads it is drawn anew when it goes on. */
export const ScreenClock = createContext(0);

export const Age = ({sinceMs}: {sinceMs: number}) => describeAge(sinceMs, useContext(ScreenClock));
