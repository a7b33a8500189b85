print("The scripts are running")
