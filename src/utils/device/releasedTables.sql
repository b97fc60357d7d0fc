-- Phones keep their tables for years, so never change one that was released. Store new data in a table of its
-- own, such as "TaskOrg", which is created before use if it is missing. Then add it here.
--
-- Older versions may be installed again. They delete tasks, but not their rows in newer tables, so delete or
-- replace such rows when a task is created.

CREATE TABLE "InCollectTask" (
  "TaskID" TEXT (50) PRIMARY KEY,
  "CreateTime" TEXT,
  "BatchNo" TEXT (50),
  "ProductNum" INTEGER (10),
  "ProductName" TEXT (50),
  "ProductBrand" TEXT (50),
  "ProductID" TEXT (50),
  "ProductPackageNum" INTEGER,
  "ProductPackage" TEXT (50),
  "ProductPackageID" TEXT (50),
  "ProductPackageRatio" TEXT (50),
  "PackageUnit" TEXT (10),
  "Factory" TEXT (50),
  "FactoryID" TEXT (50),
  "Pipeline" TEXT (50),
  "PipelineID" TEXT (50),
  "Warehouse" TEXT (50),
  "WarehouseID" TEXT (50),
  "CollectCount" integer (10),
  "TotalCount" integer (10),
  "ReallyCollectCount" integer (10),
  "LevelRatio" TEXT,
  "LevelCounts" TEXT (400),
  "Status" integer (1),
  "Type" integer (1),
  "CodeType" TEXT (20),
  "IsUseStack" integer (1)
);

CREATE TABLE "OutCollectTask" (
  "TaskID" text NOT NULL PRIMARY KEY,
  "CreateTime" TEXT,
  "Saler" TEXT,
  "SalerID" INTEGER,
  "Status" integer,
  "Type" integer,
  "CollectModel" integer,
  "Contact" TEXT,
  "ContactTel" TEXT,
  "ContactAddress" TEXT,
  "ProductsJson" TEXT
);

CREATE TABLE "{TableName}" (
  "Code" TEXT(32) PRIMARY KEY,
  "PCode" TEXT(32),
  "ProductNum" INTEGER,
  "ProductPackageID" text(40),
  "Level" integer,
  "Stack" TEXT(10),
  "CreateTime" integer
);

CREATE TABLE IF NOT EXISTS "BookingAttempt" (
  "TaskID" text NOT NULL PRIMARY KEY,
  "CreateTime" TEXT,
  "Request" TEXT,
  "IsDenied" INTEGER
);

CREATE TABLE IF NOT EXISTS "ChosenBatches" (
  "TaskID" text NOT NULL PRIMARY KEY,
  "Batches" TEXT
);

CREATE TABLE IF NOT EXISTS "DelaySaleCode" (
  "TaskID" text NOT NULL PRIMARY KEY,
  "CreateTime" INTEGER,
  "Saler" TEXT,
  "SalerID" INTEGER,
  "Status" INTEGER,
  "DelaySaleCodes" TEXT
);

CREATE TABLE IF NOT EXISTS "FullPallet" (
  "TaskID" text NOT NULL,
  "Stack" text NOT NULL,
  "Size" integer,
  PRIMARY KEY ("TaskID", "Stack")
);

CREATE TABLE IF NOT EXISTS "PageScan" (
  "Page" TEXT NOT NULL PRIMARY KEY,
  "Head" TEXT
);

CREATE TABLE IF NOT EXISTS "ProductRevokeInCollectTask" (
  "TaskID" text NOT NULL PRIMARY KEY,
  "CreateTime" INTEGER,
  "Customer" TEXT,
  "CustomerID" INTEGER,
  "Status" INTEGER,
  "Type" INTEGER,
  "CollectModel" integer,
  "Contact" TEXT,
  "ContactTel" TEXT,
  "ContactAddress" TEXT,
  "WarehouseName" TEXT,
  "WarehouseID" INTEGER,
  "ProductsJson" TEXT
);

CREATE TABLE IF NOT EXISTS "TaskOrg" (
  "TaskID" text NOT NULL PRIMARY KEY,
  "StoreID" text
);

CREATE TABLE IF NOT EXISTS "TransferApplication" (
  "TaskID" text NOT NULL PRIMARY KEY,
  "Application" text
);

CREATE TABLE IF NOT EXISTS ${table(NAME)} (
  "TaskID" text NOT NULL PRIMARY KEY,
  "InStoreID" text,
  "InStoreName" text,
  "InWarehouseID" integer,
  "InWarehouseName" text,
  "CodeCount" integer,
  "DocUrl" text,
  "Remark" text,
  "ThirdPartyBillNo" text,
  "CreateTime" text
);

CREATE TABLE IF NOT EXISTS ${table(pageCodeTable(Page))} (
  "Code" TEXT NOT NULL PRIMARY KEY,
  "Row" TEXT,
  "CreateTime" TEXT
);

CREATE TABLE IF NOT EXISTS ${table(transferCodeTable(TaskID))} (
  "Code" text NOT NULL PRIMARY KEY,
  "Stack" text,
  "CreateTime" text
);
