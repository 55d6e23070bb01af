export {findDescribedRides, findNamedRides, mayMeanHour, mayMeanRide} from '../core/named-ride';
