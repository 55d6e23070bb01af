export {
  findDescribedRides,
  findNamedOffer,
  findNamedRides,
  findNumberedRides,
  mayMeanHour,
  mayMeanRide,
} from '../core/named-ride';
