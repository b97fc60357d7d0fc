import type {
  ComplaintLog,
  FoodSelfCheckLog,
  MicrobialDetectionLog,
  RehearseLog,
  SanitationCheckLog,
  StaffExamineLog,
  StaffHealthDoc,
  StaffTrainingLog,
  StaffTrainingPlan,
  WasteDisposalLog,
} from '../../src/records/books'
import { isSameId } from '../../src/records/ids'
import type { THLog } from '../../src/records/produce'
import { plans } from '../company/plans'
import type { Handlers } from '../handlers'
import { recordBook } from './book'
import { cleaningBook } from './cleaning'
import * as opening from './opening'
import { foodReports } from './reports'

const healthDocs = recordBook<StaffHealthDoc>('healthDocs', opening.healthDocs, 'CheckDate', [
  'StaffName',
  'Health',
  'Remark',
])
const trainingPlans = recordBook<StaffTrainingPlan>(
  'trainingPlans',
  opening.trainingPlans,
  'PlanDate',
  ['Title', 'Actioner', 'People', 'Desc'],
)
const trainings = recordBook<StaffTrainingLog>('trainings', opening.trainings, 'TrainingDate', [
  'Title',
  'Actioner',
  'Staffs',
])
const examinations = recordBook<StaffExamineLog>(
  'examinations',
  opening.examinations,
  'ExamineDate',
  ['ExamineContent', 'Actioner', 'StaffName', 'ExamineResult'],
)
const readings = recordBook<THLog>('climate', opening.readings, 'CheckTime', [
  'Area',
  'Actioner',
  'CheckResult',
  'ProduceBatchNo',
])
const detections = recordBook<MicrobialDetectionLog>(
  'microbialDetections',
  opening.detections,
  'CheckTime',
  ['Area', 'Actioner', 'CheckItem', 'CheckResult'],
)
const searchedInChecks = ['Area', 'Actioner', 'CheckType', 'CheckResult'] as const
const sanitationChecks = recordBook<SanitationCheckLog>(
  'sanitationChecks',
  opening.sanitationChecks,
  'CheckTime',
  [...searchedInChecks],
)
const pestChecks = recordBook<SanitationCheckLog>('pestChecks', opening.pestChecks, 'CheckTime', [
  ...searchedInChecks,
])
const wasteDisposals = recordBook<WasteDisposalLog>(
  'wasteDisposals',
  opening.wasteDisposals,
  'CheckTime',
  ['WasteType', 'Actioner', 'Transport', 'Disposal'],
)
const complaints = recordBook<ComplaintLog>('complaints', opening.complaints, 'ComplaintTime', [
  'ComplaintType',
  'ComplaintContent',
  'ComplaintSource',
  'Actioner',
])
const selfChecks = recordBook<FoodSelfCheckLog>('selfChecks', opening.selfChecks, 'CheckDate', [
  'CheckItem',
  'CheckResult',
  'Actioner',
])
const drills = recordBook<RehearseLog>('drills', opening.drills, 'RehearseTime', [
  'RehearseContent',
  'ParticipatStaffs',
  'Actioner',
])

/** The company's records for food safety inspectors. */
export const bookOperations: Handlers = {
  ...cleaningBook,
  ...foodReports,
  '/api/Ledger/QueryStaffHealthDocs': healthDocs.query,
  '/api/Ledger/CreateStaffHealthDoc': healthDocs.create,
  '/api/Ledger/QueryStaffTrainingPlans': trainingPlans.query,
  '/api/Ledger/CreateStaffTrainingPlan': trainingPlans.create,
  '/api/Ledger/QueryStaffTrainingLogs': trainings.query,
  '/api/Ledger/CreateStaffTrainingLog': (sent, context) => {
    const plan = trainingPlans.list(context.world).find(({ ID }) => isSameId(ID, sent.TitleID))
    return trainings.create({ ...sent, Desc: plan?.Desc ?? '' }, context)
  },
  '/api/Ledger/QueryStaffExamineLogs': examinations.query,
  '/api/Ledger/CreateStaffExamineLog': examinations.create,
  '/api/Ledger/QueryTHLogs': (query, context) =>
    readings.query(
      query,
      context,
      ({ ProduceID }) => !query.ProduceID || ProduceID === query.ProduceID,
    ),
  '/api/Ledger/CreateTHLog': (sent, context) => {
    const plan = plans(context.world).find(({ ProducePlanID }) => ProducePlanID === sent.ProduceID)
    const Actioner = sent.Actioner || context.member.StaffName
    return readings.create({ ...sent, Actioner, ProduceBatchNo: plan?.BatchNo ?? '' }, context)
  },
  '/api/Ledger/QueryMicrobialDetectionLogs': detections.query,
  '/api/Ledger/CreateMicrobialDetectionLog': detections.create,
  '/api/Ledger/QuerySanitationCheckLogs': sanitationChecks.query,
  '/api/Ledger/CreateSanitationCheckLog': sanitationChecks.create,
  '/api/Ledger/QueryBugCheckLogs': pestChecks.query,
  '/api/Ledger/CreateBugCheckLog': pestChecks.create,
  '/api/Ledger/QueryWasteDisposalLogs': wasteDisposals.query,
  '/api/Ledger/CreateWasteDisposalLog': wasteDisposals.create,
  '/api/Ledger/QueryComplaintLogs': complaints.query,
  '/api/Ledger/CreateComplaintLog': complaints.create,
  '/api/Ledger/QueryFoodSelfCheckLogs': selfChecks.query,
  '/api/Ledger/CreateFoodSelfCheckLog': selfChecks.create,
  '/api/Ledger/QueryRehearseLogs': drills.query,
  '/api/Ledger/CreateRehearseLog': drills.create,
}
